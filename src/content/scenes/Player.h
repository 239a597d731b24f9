#pragma once

class VaelWorld;

/// Puts the player of this machine into the game scene: his body, his eyes, and all components that he brings
/// along. The walker adds those that other folders leave to him.
void AddPlayer(VaelWorld& world);
