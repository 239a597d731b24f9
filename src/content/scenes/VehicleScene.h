#pragma once

/// Registers "Gallery/Vehicles": all vehicles that garages sell, ready to drive, on the moon in front of a
/// ramp.
void RegisterVehicleScene();
