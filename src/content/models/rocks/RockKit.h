#pragma once

/// Registers the models of loose rocks: as "Vael/RockKit" for the game, and side by side as "Vael/Rocks".
void RegisterRockKit();
