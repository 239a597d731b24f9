#pragma once
#include "Game.h"
#include "world/Topic.h"

class VaelWorld;

/// What crewmates write to each other. Owned by the world; main thread only.
class WorldTalk : public Topic {
public:
    explicit WorldTalk(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
