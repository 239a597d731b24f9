#pragma once

// One function for each model; `RegisterVehicles` calls them all.
void RegisterPushSweeper();
void RegisterRideOnSweeper();
void RegisterLunarSweeper();
void RegisterMegaVacuumRover();
void RegisterCrewTransportVan();
void RegisterGarageModel();
