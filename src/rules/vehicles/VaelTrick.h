#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"

#include <string>
#include <string_view>

/// What a vehicle did in the air: how far it turned about its own axes, in degrees, and for how long it flew.
struct VaelTrick {
    /// Seconds in the air from which a flight counts as "big air" and "huge air".
    static constexpr float BigAir = 3, HugeAir = 6;
    static constexpr int MostDollars = 25;

    /// Degrees. Positive pitch turns the nose down, positive yaw turns it to the right; roll is about the
    /// vehicle's length.
    float pitch = 0, yaw = 0, roll = 0;
    float air = 0; ///< seconds

    int Turns() const; ///< the number of whole flips and rolls, plus that of half spins
    /// Returns the trick's name in English, since it is sent to crewmates. In the air, flips, rolls and half
    /// spins only count once they are complete. After landing, flips and rolls are rounded, and a half spin
    /// may lack a little.
    std::string Name(bool landed) const;
    Decimal Pay() const;    ///< dollars for a clean landing
    bool Attempted() const; ///< whether a bad landing counts as a failed trick

    /// Translates a name into the player's language.
    static std::string Shown(std::string_view name);

private:
    struct Count {
        int flips, rolls, spins; ///< `spins` counts half turns
    };
    Count Landed() const;
};
