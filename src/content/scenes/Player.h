#pragma once

class VaelWorld;

/// Puts the player of this machine into the game scene: their body, their eyes, and all components that they
/// bring along.
void AddPlayer(VaelWorld& world);
