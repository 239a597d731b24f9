#pragma once

/// Registers "VaelPrototype", the scene of the game, and "Gallery/Moon", the same moon without a player, to
/// fly around.
void RegisterGameScene();

class VaelWorld;

/// Adds the world with its ground, sun and sky.
VaelWorld& AddMoon();
/// Adds a camera that flies freely over the moon.
void AddFreeCamera(VaelWorld& world);
