#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"

#include <string>
#include <string_view>

/// What a vehicle did in the air: how far it turned about its own axes, in degrees, and for how long it flew.
struct VaelTrick {
    static constexpr float BigAir = 3, HugeAir = 6; ///< seconds
    static constexpr int MostDollars = 25;

    float pitch = 0, yaw = 0, roll = 0; ///< nose down, to the right, about its length
    float air = 0;

    int Turns() const; ///< whole flips and rolls, and half spins
    /// While it flies only what is complete counts; on landing, what is nearly so. In English, as it is sent.
    std::string Name(bool landed) const;
    Decimal Pay() const; ///< dollars for a clean landing
    bool Attempted() const;

    /// A name in the player's language.
    static std::string Shown(std::string_view name);

private:
    struct Count {
        int flips, rolls, spins; ///< spins by halves
    };
    Count Landed() const;
};
