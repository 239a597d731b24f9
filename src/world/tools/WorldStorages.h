#pragma once
#include "Game.h"

class VaelWorld;

/// All dust storages by id: who may fill and empty them. Owned by the world; main thread only.
class WorldStorages {
public:
    explicit WorldStorages(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
