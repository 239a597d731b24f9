#pragma once
#include "Game.h"
#include "engine/core/Event.h"

#include <map>
#include <string>
#include <string_view>

class VaelWorld;

/// Who carries how much dust, in which container, and with which tools. Players are named by id, "local" for the one at
/// this machine; storages of vehicles and machines by theirs. Owned by the world; main thread only.
class WorldInventories {
public:
    explicit WorldInventories(VaelWorld& world);

    double Kilograms(std::string_view player) const;
    double Capacity(std::string_view player) const;
    double Space(std::string_view player) const;
    /// Puts dust into the player's container, never beyond its capacity; returns what went in.
    double Add(std::string_view player, double kilograms);

    /// A dust storage of a vehicle or machine.
    struct Storage {
        double kilograms = 0, capacity = 0;
    };
    Storage* FindStorage(std::string_view id);

    Event<std::string_view> LoadoutChanged; ///< the player

private:
    VaelWorld& world;
    std::map<std::string, double, std::less<>> mass;
    std::map<std::string, Storage, std::less<>> storages;
};
