#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <cmath>
#include <cstdint>

/// A mug that lies about in the world. Its position is measured from the world's centre.
struct VaelFloorMug {
    uint64_t id = 0;
    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};

    template <class V> void Visit(V& v) { v(id, position, rotation); }

    /// Repairs the rotation. Returns false if the mug has no id, or a position that it can't have on this
    /// moon.
    bool Sound(float moonRadius) {
        float length = glm::length(rotation);
        // If the rotation's length is already close to 1, its exact bits are kept.
        if (!(std::abs(length - 1) < 1e-3f))
            rotation = length > 1e-4f && length < 1e9f ? rotation / length : Quat(1, 0, 0, 0);
        return id != 0 && Length(position) <= 2 * moonRadius; // also false if the position is NaN
    }
};
