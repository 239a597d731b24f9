#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <span>

/// Where people sit in vehicles. Vehicles without a layout have no seats for passengers; seat 0 is the
/// driver's.
class VaelVehicleSeats {
public:
    struct Seat {
        Vec3 foot;  ///< where the seat is placed, in the space of the vehicle's sprung body
        float turn; ///< degrees about the vehicle's up axis
    };
    static constexpr int MaxSeats = 8;

    /// The seats of a vehicle, by its row in `VaelPrototypeCatalog::Vehicles`; empty if it takes no
    /// passengers.
    static std::span<const Seat> Layout(int vehicle);
    static int Count(int vehicle) { return std::max(int(Layout(vehicle).size()), 1); }
    static bool HasPassengers(int vehicle) { return Count(vehicle) > 1; }

    /// From a seat's `foot` to the anchor on which a passenger sits. It turns with the seat.
    static constexpr Vec3 Place{0, 0.199f, 0.109f};
    // Where a passenger's hips, right ankle, right hand and eyes are, relative to that anchor. The left ankle
    // and hand mirror x.
    static constexpr Vec3 Hip{0, 0.085f, 0.225f}, Ankle{0.191f, -0.362f, 0.623f}, Hand{0.21f, 0.232f, 0.463f},
        Eye{0, 0.955f, 0.275f};
};
