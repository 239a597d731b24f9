#pragma once

// `RegisterMachines` calls all of these.
void RegisterPackager();
void RegisterBeltMachines();
void RegisterPressureChamber();
void RegisterStonePress();
void RegisterSolarPanels();
void RegisterCapsuleCatcher();
