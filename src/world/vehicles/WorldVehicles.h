#pragma once
#include "Game.h"

class VaelWorld;

/// The crew's vehicles and garages. Owned by the world; main thread only.
class WorldVehicles {
public:
    explicit WorldVehicles(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
