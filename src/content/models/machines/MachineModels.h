#pragma once

// One function a model; `RegisterMachines` calls them all.
void RegisterPackager();
void RegisterBeltMachines();
void RegisterPressureChamber();
void RegisterStonePress();
void RegisterSolarPanels();
void RegisterCapsuleCatcher();
