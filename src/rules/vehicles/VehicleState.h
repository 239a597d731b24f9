#pragma once
#include "Game.h"
#include "engine/core/InvalidData.h"
#include "engine/maths/Vector.h"

#include <cmath>

/// How a driven vehicle moves and what it does. The driver's computer sends this to the crew many times per
/// second. Positions are relative to the world's centre.
struct VehicleState {
    enum Flag : uint8_t { Cleaning = 1, Boosting = 2, Lights = 4, Grounded = 8 };

    Vec3 position{0}, velocity{0};
    Quat rotation{1, 0, 0, 0};
    float steering = 0; ///< −1 to 1
    uint8_t fill = 0;   ///< how full its hopper is, 0 to 255
    uint8_t flags = 0;

    /// Whether something on the moon can have this position and velocity; false if a number is NaN.
    static bool MayBe(Vec3 position, Vec3 velocity) {
        constexpr float Farthest = 100'000, Fastest = 1000; // metres, m/s
        return LengthSquared(position) < Farthest * Farthest && LengthSquared(velocity) < Fastest * Fastest;
    }

    template <class V> void Visit(V& v) {
        v(position, velocity, rotation, steering, fill, flags);
        float turn = glm::dot(rotation, rotation);
        v.Check(MayBe(position, velocity) && turn > 0.5f && turn < 2 && std::abs(steering) <= 1,
                "Vehicle state");
    }
};
