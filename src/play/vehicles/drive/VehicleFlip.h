#pragma once
#include "Game.h"
#include "play/vehicles/drive/VehicleStand.h"

class VehicleSprings;

/// Notices when a vehicle has turned over or lies on its belly. When a player asks for it, flips the vehicle
/// back onto its wheels.
class VehicleFlip {
public:
    void Watch(const Body& body, const VehicleSprings& springs); ///< call this in every physics step
    bool Overturned() const { return lyingFor > Settle; }
    bool Running() const { return running; }
    /// Begins to flip the vehicle, which `Step` then moves. Returns false if there is no free place for it.
    bool Start(Body& body);
    bool Step(Body& body); ///< returns true in the last step, after which it drops onto its wheels
    /// Returns where a point of the vehicle is during the flip, leaving out the hop, so that the camera stays
    /// calm. `local` is in the vehicle's space.
    DVec3 OnTheWay(Vec3 local) const;

private:
    static constexpr float Settle = 0.6f; ///< seconds for which it must lie before it counts as overturned
    float lyingFor = 0;
    bool running = false;
    double since = 0;
    VehicleStand from{}, to{};
};
