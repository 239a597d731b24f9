#include "content/models/machines/Machines.h"
#include "content/models/machines/MachineModels.h"

void RegisterMachines() {
    RegisterPackager();
    RegisterBeltMachines();
    RegisterPressureChamber();
    RegisterStonePress();
    RegisterSolarPanels();
    RegisterCapsuleCatcher();
}
