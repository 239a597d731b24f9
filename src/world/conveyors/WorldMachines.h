#pragma once
#include "Game.h"

class VaelWorld;

/// Packagers, presses, splitters and the power that drives them. Owned by the world; main thread only.
class WorldMachines {
public:
    explicit WorldMachines(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
