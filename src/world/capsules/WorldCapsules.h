#pragma once
#include "Game.h"

class VaelWorld;

/// Dust capsules: where each lies or who carries it, and what is in it. Owned by the world; main thread only.
class WorldCapsules {
public:
    explicit WorldCapsules(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
