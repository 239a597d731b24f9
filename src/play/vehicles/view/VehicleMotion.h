#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <array>

/// What a vehicle does now, as its wheels, lamps, dust and sounds show it. Whoever moves the vehicle writes
/// it in every frame: the one that drives at this machine, or the view of a crewmate's.
struct VehicleMotion {
    static constexpr int MostWheels = 8;

    Vec3 velocity{0};   ///< m/s
    float speed = 0;    ///< of it, along the vehicle; negative backwards
    float steering = 0; ///< −1 to 1
    float turnRate = 0; ///< degrees a second, to the right
    float throttle = 0; ///< −1 to 1
    float slip = 0;     ///< m/s aside, while it drifts
    bool driven = false, grounded = true, inAir = false, boosting = false, cleaning = false;
    float fill = 0;                         ///< of its hopper, 0 to 1
    float collecting = 0;                   ///< 1 when dust has just come in, falling to 0
    std::array<float, MostWheels> travel{}; ///< metres by which each wheel is pressed in
};
