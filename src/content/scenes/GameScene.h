#pragma once

/// Registers "VaelPrototype", the scene of the game, and "Gallery/Moon", the same moon without a player, to
/// fly around.
void RegisterGameScene();

class VaelWorld;

// What scenes on the moon are made of: the world with its ground, sun and sky, and a camera that flies around
// it.
VaelWorld& AddMoon();
void AddFreeCamera(VaelWorld& world);
