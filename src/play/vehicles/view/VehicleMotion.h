#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <array>

/// What a vehicle is doing now, for the code that shows its wheels and dust and plays its sounds. In every
/// frame it is written by `VaelPrototypeVehicle` or `VaelRemoteVehicle`, whichever moves the vehicle. The
/// latter leaves `slip`, `turnRate` and `travel` at 0, guesses `collecting`, and sets `fill` only while
/// somebody drives.
struct VehicleMotion {
    static constexpr int MostWheels = 8;

    Vec3 velocity{0};   ///< m/s
    float speed = 0;    ///< m/s forwards; negative when reversing
    float steering = 0; ///< −1 to 1
    float turnRate = 0; ///< degrees per second; positive is to the right
    float throttle = 0; ///< −1 to 1
    float slip = 0;     ///< m/s sideways while it drifts, else 0
    bool driven = false, grounded = true, inAir = false, boosting = false, cleaning = false;
    float fill = 0;                         ///< how full its hopper is, 0 to 1
    float collecting = 0;                   ///< 0 to 1; makes the brushes louder while dust comes in
    std::array<float, MostWheels> travel{}; ///< metres by which each wheel is above its rest position
};
