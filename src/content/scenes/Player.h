#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"

class VaelWalker;
class VaelWorld;

/// Adds the player of this machine to the game scene: their body, their camera, and all components that come
/// with them.
void AddPlayer(VaelWorld& world);

/// For galleries: newcomers arrive indoors; this takes them outside, in front of the station.
Routine GoOutdoors(VaelWalker& player);
