#pragma once

/// Registers "Gallery/Vehicles": all vehicles stand ready on the moon, before a ramp, for anybody to try.
void RegisterVehicleScene();
