#pragma once
#include "Game.h"

class VaelWorld;

/// Cleaning robots and their docks. Owned by the world; main thread only.
class WorldRobots {
public:
    explicit WorldRobots(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
