#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <cmath>
#include <cstdint>

/// A mug that lies about, with its place from the world's centre.
struct VaelFloorMug {
    uint64_t id = 0;
    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};

    template <class V> void Visit(V& v) { v(id, position, rotation); }

    /// Mends its turn; false when it can't be a mug on this moon.
    bool Sound(float moonRadius) {
        float length = glm::length(rotation);
        if (!(std::abs(length - 1) < 1e-3f)) // else it stays as it is, to the last digit
            rotation = length > 1e-4f && length < 1e9f ? rotation / length : Quat(1, 0, 0, 0);
        return id != 0 && Length(position) <= 2 * moonRadius; // false for what is no number, too
    }
};
