#pragma once
#include "Game.h"

class VaelWorld;

/// Conveyor belts and what rides on them. Owned by the world; main thread only.
class WorldBelts {
public:
    explicit WorldBelts(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
