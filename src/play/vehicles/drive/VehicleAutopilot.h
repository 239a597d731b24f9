#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "play/vehicles/drive/VehicleControls.h"

class VaelPrototypeVehicle;

/// Sweeps round the place where it was switched on, and turns away from what is in its way. It waits while
/// the player builds or reads a menu.
class VehicleAutopilot {
public:
    void Start(DVec3 place) {
        on = true;
        home = place;
        turnUntil = 0;
    }
    void Stop() { on = false; }
    bool On() const { return on; }
    /// Once a frame.
    VehicleControls Steer(const VaelPrototypeVehicle& vehicle);

private:
    bool on = false;
    DVec3 home{0};
    double turnUntil = 0; ///< game time
};
