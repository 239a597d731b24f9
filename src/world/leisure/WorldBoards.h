#pragma once
#include "Game.h"
#include "world/Topic.h"

class VaelWorld;

/// What is drawn on the stations' whiteboards. Owned by the world; main thread only.
class WorldBoards : public Topic {
public:
    explicit WorldBoards(VaelWorld& world) : world(world) {}

private:
    VaelWorld& world;
};
