#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/records/StorageId.h"

#include <array>
#include <string>

/// A vehicle that a player has bought at a garage, as the world keeps, saves and sends it.
struct VaelOwnedVehicle {
    static constexpr int Upgrades = 7;

    StructureId garage;
    uint8_t vehicle = 0; ///< its row in `VaelPrototypeCatalog::Vehicles`
    PlayerId owner;
    std::string ownerName;
    bool inWorld = false; ///< whether it is out of the garage
    PlayerId holder;      ///< the player whose computer runs it; none if nobody's does
    Vec3 position;        ///< from the world's centre
    Quat rotation;
    bool lights = false; ///< its lights are on; sent to crewmates, but not saved
    double odometer = 0; ///< metres
    /// The levels of its upgrades, in the order of `VaelVehicleUpgrades`: speed, hopper, turbo, cruise,
    /// suction, unload, lights.
    std::array<uint8_t, Upgrades> upgrades{};

    /// The storage id of its hopper, which also identifies the vehicle.
    StorageId Storage() const { return StorageId::Vehicle(garage, vehicle, owner); }
    /// Whether the record is valid. An invalid one is left out of the save, and the others stay.
    bool Sound() const;

    template <class V> void Visit(V& v) {
        v(garage, vehicle, owner, ownerName, inWorld, holder, position, rotation);
        if (v.Since(33)) v(odometer);
        if (v.Since(34)) {
            uint8_t levels = Upgrades;
            v(levels);
            for (int i = 0; i < levels; i++) {
                uint8_t level = i < Upgrades ? upgrades[size_t(i)] : 0;
                v(level);
                if (i < Upgrades) upgrades[size_t(i)] = level;
            }
        }
        if (v.Reading) Straighten();
    }

private:
    void Straighten();
};
