#pragma once

/// The driver's input to a vehicle, whether it comes from keys, a gamepad or code.
struct VehicleControls {
    // The four numbers go from −1 to 1
    float throttle = 0, steer = 0;   ///< positive: forwards; to the right
    float airPitch = 0, airTurn = 0; ///< for turning in the air; positive: nose down; to the right
    bool brake = false;              ///< stops the vehicle; also set while no player or code steers it
    bool boost = false;
    bool work = false; ///< turns the brushes, or raises the work arm
};
