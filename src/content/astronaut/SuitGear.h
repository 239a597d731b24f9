#pragma once

/// Registers the jetpack and the gravity boots, "Vael/SuitGear", whose pieces `VaelSuitGearView` attaches to
/// an astronaut.
void RegisterSuitGear();
