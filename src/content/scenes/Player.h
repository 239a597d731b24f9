#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"

class VaelWalker;
class VaelWorld;

/// Puts the player of this machine into the game scene: their body, their eyes, and all components that they
/// bring along.
void AddPlayer(VaelWorld& world);

/// For galleries: newcomers arrive indoors, and go before the station.
Routine GoOutdoors(VaelWalker& player);
