#include "content/models/machines/Machines.h"
#include "content/models/machines/MachineMaterials.h"
#include "content/models/machines/MachineModels.h"

void RegisterMachines() {
    RegisterMachineMaterials();
    RegisterPackager();
    RegisterBeltMachines();
    RegisterPressureChamber();
    RegisterStonePress();
    RegisterSolarPanels();
    RegisterCapsuleCatcher();
}
