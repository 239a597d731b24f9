#pragma once
#include "Game.h"
#include "engine/core/Time.h"

/// Lets a lamp come on at most three times a second, however fast somebody presses its key: more flashes can
/// cause epileptic seizures in those who see them.
class LampSwitch {
public:
    /// Returns whether the lamp shines now, if it is meant to be `on`.
    bool Shines(bool on) {
        if (on && !shines) {
            if (Time::Now() < mayShineAt) return false;
            mayShineAt = Time::Now() + SecondsApart;
        }
        return shines = on;
    }

private:
    static constexpr double SecondsApart = 0.34;

    bool shines = false;
    double mayShineAt = 0; ///< game time
};
