#pragma once
#include "Game.h"

class VaelWorld;

/// Where each player stood when he was last here. Owned by the world; main thread only.
class WorldPlaces {
public:
    explicit WorldPlaces(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
