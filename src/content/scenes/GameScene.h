#pragma once

/// Registers "VaelPrototype", the scene of the game, and "Gallery/Moon", the same moon without a player, to fly about.
void RegisterGameScene();
