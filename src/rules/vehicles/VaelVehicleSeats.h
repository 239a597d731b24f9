#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <span>

/// Where people sit in vehicles. Vehicles without a layout have no seats for passengers; seat 0 is the
/// driver's.
class VaelVehicleSeats {
public:
    struct Seat {
        Vec3 foot;  ///< in the space of the vehicle's sprung body
        float turn; ///< degrees about its up
    };
    static constexpr int MaxSeats = 8;

    /// By the row in the equipment table; empty when nobody can ride along.
    static std::span<const Seat> Layout(int vehicle);
    static int Count(int vehicle) { return std::max(int(Layout(vehicle).size()), 1); }
    static bool HasPassengers(int vehicle) { return Count(vehicle) > 1; }

    /// From a seat's `foot` to the anchor on which the astronaut sits, turned with the seat.
    static constexpr Vec3 Place{0, 0.199f, 0.109f};
    // In the space of that anchor; the left side mirrors x
    static constexpr Vec3 Hip{0, 0.085f, 0.225f}, Ankle{0.191f, -0.362f, 0.623f}, Hand{0.21f, 0.232f, 0.463f},
        Eye{0, 0.955f, 0.275f};
};
