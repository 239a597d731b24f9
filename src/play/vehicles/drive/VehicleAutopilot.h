#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "play/vehicles/drive/VehicleControls.h"

class VaelPrototypeVehicle;

/// Drives and sweeps round the place where it was switched on, and turns away from obstacles. It stops while
/// the player builds something or has a screen open.
class VehicleAutopilot {
public:
    void Start(DVec3 place) {
        on = true;
        home = place;
        turnUntil = 0;
    }
    void Stop() { on = false; }
    bool On() const { return on; }
    /// Returns the controls for this frame. Call it once per frame.
    VehicleControls Steer(const VaelPrototypeVehicle& vehicle);

private:
    bool on = false;
    DVec3 home{0};
    double turnUntil = 0; ///< game time
};
