#pragma once

/// Registers the jetpack and the gravity boots, "Vael/SuitGear": pieces that `VaelSuitGearView` hangs on an
/// astronaut.
void RegisterSuitGear();
