#pragma once
#include "Game.h"

class VaelWorld;

/// The crew's waypoints. Owned by the world; main thread only.
class WorldWaypoints {
public:
    explicit WorldWaypoints(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
