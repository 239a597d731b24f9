#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

#include <cmath>
#include <cstdint>

/// What one player did in a world, as it is kept, saved and sent.
struct PlayerScore {
    PlayerId player;
    double kilograms = 0; ///< dust cleaned
    double distance = 0;  ///< metres on foot
    int32_t sections = 0; ///< sections completed

    /// Whether the numbers are possible. An impossible score is left out of the save, and the others stay.
    bool Sound() const {
        constexpr double Most = 1e12;
        return sections >= 0 && kilograms >= 0 && kilograms <= Most && distance >= 0 && distance <= Most;
    }

    template <class V> void Visit(V& v) {
        v(player, kilograms, sections, distance);
        v.Check(bool(player), "Score player");
    }
};
