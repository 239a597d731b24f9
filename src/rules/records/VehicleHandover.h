#pragma once
#include "Game.h"
#include "engine/maths/Scalar.h"
#include "engine/maths/Vector.h"
#include "rules/records/StorageId.h"

#include <algorithm>
#include <cmath>

/// A vehicle that is out of its garage, with the dust in its hopper, as one player's computer sends it to
/// another.
struct VehicleHandover {
    uint8_t vehicle = 0; ///< its row in `VaelPrototypeCatalog::Vehicles`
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
