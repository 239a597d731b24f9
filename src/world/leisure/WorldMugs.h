#pragma once
#include "Game.h"
#include "world/Topic.h"

class VaelWorld;

/// Mugs that lie about in the base and outside. Owned by the world; main thread only.
class WorldMugs : public Topic {
public:
    explicit WorldMugs(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
