#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <array>
#include <vector>

/// How the dust in a kiosk's mouth lies and how it is sucked away, in metres in the mouth's own space: its
/// origin is the middle of the floor at the back, z leads out. Frames are those of a sale, 24 per second: the
/// button is pressed at 120, the dust flows from 126 and is gone at 182.
struct IntakeDustData {
    /// Values at some frames, with smooth changes in between.
    struct Curve {
        std::vector<Vec2> keys; ///< frame, value
        float At(float frame) const;
    };

    // The heap, on a grid over the floor
    int columns = 0, rows = 0;
    struct Place {
        float x, z;
        float floor;                ///< height without dust
        float full, pulled, tongue; ///< height when full, and at two stages of being sucked away
        float cone;                 ///< height of the cone of poured dust here, from its tip; below 0
    };
    std::vector<Place> heap;     ///< row by row, from the back
    std::vector<float> pourTips; ///< height of the cone's tip when the mouth is 10, 20 … 90 % full
    float blend = 0.05f;         ///< metres over which cone and heap flow into each other
    float pourAt = 0;            ///< z of the cone's tip
    Curve emptying;              ///< stage of the heap: 0 full, 1 pulled, 2 a tongue, 3 gone
    Curve flow;                  ///< metres by which the heap's texture has moved

    // What flies while the dust is sucked away
    Vec3 ring{0}; ///< the middle of the ring that sucks in the dust
    /// Frames at which the swirls appear, are at full strength, begin to fade, and are gone.
    std::array<float, 4> effects{};
    struct Swirl {
        float radiusOut, radiusIn; ///< at its wide end and in the ring
        float length, arms, twist, spin, strength;
    };
    std::vector<Swirl> swirls;
    struct Streak {
        std::vector<Vec3> way;
        Curve head, tail; ///< where its front and its end are, as shares of `way`
        float width;
    };
    std::vector<Streak> streaks;
    struct Clump {
        float first, last; ///< frames at which it appears and disappears
        std::vector<Vec3> way;
        float size;
    };
    std::vector<Clump> clumps;
};
