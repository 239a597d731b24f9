#pragma once

class VaelWorld;

/// Puts the player of this machine into the game scene: his body, his eyes, and all components that he brings
/// along.
void AddPlayer(VaelWorld& world);
