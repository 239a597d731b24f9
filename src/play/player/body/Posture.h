#pragma once
#include <cstdint>

/// What the player's body does. It is always exactly one of these.
enum class Posture : uint8_t {
    OnFoot,
    Held, ///< stands still for the tutorial, and may look round
    Climbing,
    Resting, ///< in a bunk or a chair, or at an air-hockey table
    Driving,
    Passenger,
    Knocked,    ///< tumbles, lies on the ground or gets up again
    Travelling, ///< between stations
    Flying,     ///< for developers
};
