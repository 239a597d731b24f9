#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <span>

class VaelWorld;

/// The collector in the spawn crater and its copies round the moon. Owned by the world; main thread only.
class WorldStations {
public:
    explicit WorldStations(VaelWorld& world) : world(world) {}

    /// Whether a direction lies on the dust apron of a station, where nothing is swept.
    bool InApron(Vec3 direction) const { return false; }
    /// The regions that lie under stations.
    std::span<const int> FootprintRegions() const { return {}; }

private:
    VaelWorld& world;
};
