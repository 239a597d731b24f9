#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <cmath>

/// A place on the moon that the crew has marked.
struct VaelWaypointMark {
    int32_t id = 0; ///< counted from 1
    Vec3 direction; ///< from the world's centre, of length 1

    template <class V> void Visit(V& v) {
        v(id, direction);
        float length = LengthSquared(direction);
        v.Check(id > 0 && length >= 0.25f && length <= 4, "Waypoint");
        // A direction that has length 1 already must keep its exact bits.
        if (v.Reading && std::abs(length - 1) > 1e-5f) direction = Normalize(direction);
    }
};
