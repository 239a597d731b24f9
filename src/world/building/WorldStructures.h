#pragma once
#include "Game.h"

class VaelWorld;

/// What was built: foundations, walls, machines' bodies, and what carries what. Owned by the world; main thread only.
class WorldStructures {
public:
    explicit WorldStructures(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
