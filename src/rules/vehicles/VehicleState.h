#pragma once
#include "Game.h"
#include "engine/core/InvalidData.h"
#include "engine/maths/Vector.h"

#include <cmath>

/// How a vehicle that somebody drives moves and what it does, as their machine tells the others all the time.
/// Points are relative to the world's centre.
struct VehicleState {
    enum Flag : uint8_t { Cleaning = 1, Boosting = 2, Lights = 4, Grounded = 8 };

    Vec3 position{0}, velocity{0};
    Quat rotation{1, 0, 0, 0};
    float steering = 0; ///< −1 to 1
    uint8_t fill = 0;   ///< of its hopper, 255 for a full one
    uint8_t flags = 0;

    /// Whether something on the moon can be there and so fast; false for what is no number.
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
