#pragma once
#include "Game.h"

class VaelWorld;

/// What the crew's radio plays. Owned by the world; main thread only.
class WorldRadio {
public:
    explicit WorldRadio(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
