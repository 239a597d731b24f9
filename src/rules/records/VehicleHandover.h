#pragma once
#include "Game.h"
#include "engine/maths/Scalar.h"
#include "engine/maths/Vector.h"
#include "rules/records/StorageId.h"

#include <algorithm>
#include <cmath>

/// A vehicle as it passes from one player's machine to another's, with the dust in its hopper.
struct VehicleHandover {
    uint8_t vehicle = 0; ///< its row in the equipment table
    StorageId storage;
    Vec3 position{0}; ///< from the world's centre
    Quat rotation{1, 0, 0, 0};
    double kilograms = 0, capacity = 0;
    bool lights = false;

    template <class V> void Visit(V& v) {
        v(vehicle, storage, position, rotation, kilograms, capacity, lights);
        v.Check(Sound(), "Vehicle");
        if (!v.Reading) return;
        rotation = glm::normalize(rotation);
        kilograms = std::max(kilograms, 0.0);
        capacity = std::clamp(capacity, 0.0, 1e6);
    }
    bool Sound() const {
        float turn = glm::dot(rotation, rotation);
        return storage && IsFinite(position) && turn >= 0.25f && std::isfinite(turn) &&
               std::isfinite(kilograms) && std::isfinite(capacity);
    }
};
