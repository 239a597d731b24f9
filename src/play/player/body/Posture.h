#pragma once
#include <cstdint>

/// What the player's body does. It is always exactly one of these.
enum class Posture : uint8_t {
    OnFoot,
    Held, ///< stands still for the tutorial, and may look round
    Climbing,
    Resting, ///< in a bunk or a seat
    Driving,
    Passenger,
    Knocked,    ///< flat on the ground
    Travelling, ///< between stations
    Flying,     ///< for developers
};
