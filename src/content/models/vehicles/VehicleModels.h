#pragma once

// One function a model; `RegisterVehicles` calls them all.
void RegisterPushSweeper();
void RegisterRideOnSweeper();
void RegisterLunarSweeper();
void RegisterMegaVacuumRover();
void RegisterCrewTransportVan();
void RegisterGarageModel();
