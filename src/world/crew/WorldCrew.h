#pragma once
#include "Game.h"

class VaelWorld;

/// What the crew shares of the world: strokes of crewmates, and what differs from the host. Owned by the
/// world; main thread only.
class WorldCrew {
public:
    explicit WorldCrew(VaelWorld& world) : world(world) {}

    /// Cleans crewmates' joined strokes that have come to rest, or all of them.
    void FlushRuns(bool all) {}

private:
    VaelWorld& world;
};
