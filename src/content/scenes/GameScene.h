#pragma once

/// Registers "VaelPrototype", the scene of the game: the moon, its sun and the light of the Earth.
void RegisterGameScene();
