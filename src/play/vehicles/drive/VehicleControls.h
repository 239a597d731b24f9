#pragma once

/// What the driver asks of a vehicle, whether by keys, pad or code.
struct VehicleControls {
    // −1 to 1
    float throttle = 0, steer = 0;   ///< ahead, to the right
    float airPitch = 0, airTurn = 0; ///< while it flies: nose down, to the right
    bool brake = false;              ///< it comes to a stop, as when nobody drives
    bool boost = false;
    bool work = false; ///< brushes on
};
