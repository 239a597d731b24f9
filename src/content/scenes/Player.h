#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"

class VaelWalker;
class VaelWorld;

/// Adds this computer's player to the game scene: body, camera, and all components that belong to them.
void AddPlayer(VaelWorld& world);

/// Takes the player outside, in front of the station, once they have arrived in the scene. For gallery
/// scenes.
Routine GoOutdoors(VaelWalker& player);
