#pragma once
#include "Game.h"
#include "play/vehicles/drive/VehicleStand.h"

class VehicleSprings;

/// Notices when a vehicle lies where its wheels can't help it, and puts it back onto them.
class VehicleFlip {
public:
    void Watch(const Body& body, const VehicleSprings& springs); ///< in each physics step
    bool Overturned() const { return lyingFor > Settle; }
    bool Running() const { return running; }
    /// Begins; from then on `Step` moves the body until it is done. False when there is no place for it.
    bool Start(Body& body);
    bool Step(Body& body); ///< true in the step in which it stands again
    /// A point of the vehicle on its way over, without the arc that it flies in.
    DVec3 OnTheWay(Vec3 local) const;

private:
    static constexpr float Settle = 0.6f; ///< seconds of lying still
    float lyingFor = 0;
    bool running = false;
    double since = 0;
    VehicleStand from{}, to{};
};
