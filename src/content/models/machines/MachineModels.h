#pragma once

// One function for each model; `RegisterMachines` calls them all.
void RegisterPackager();
void RegisterBeltMachines();
void RegisterPressureChamber();
void RegisterStonePress();
void RegisterSolarPanels();
void RegisterCapsuleCatcher();
