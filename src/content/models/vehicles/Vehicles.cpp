#include "content/models/vehicles/Vehicles.h"
#include "content/models/vehicles/VehicleModels.h"

void RegisterVehicles() {
    RegisterPushSweeper();
    RegisterRideOnSweeper();
    RegisterLunarSweeper();
    RegisterMegaVacuumRover();
    RegisterCrewTransportVan();
    RegisterGarageModel();
}
