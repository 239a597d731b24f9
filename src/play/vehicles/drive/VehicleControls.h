#pragma once

/// What the driver wants of a vehicle, be it from keys, pad or code.
struct VehicleControls {
    // −1 to 1
    float throttle = 0, steer = 0;   ///< ahead, to the right
    float airPitch = 0, airTurn = 0; ///< while it flies: nose down, to the right
    bool brake = false;              ///< nobody drives: it comes to a stop
    bool boost = false;
    bool work = false; ///< brushes on
};
