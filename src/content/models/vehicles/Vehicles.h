#pragma once

/// Registers the five vehicles, under "Vael/Vehicles/", and their garage.
void RegisterVehicles();
