#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

class VaelWorld;

/// The flags and survey sites that players raise. Owned by the world; main thread only.
class WorldLandmarks {
public:
    explicit WorldLandmarks(VaelWorld& world) : world(world) {}

    /// Whether a site that isn't raised yet seals the dust under it.
    bool Sealed(Vec3 direction) const { return false; }

private:
    VaelWorld& world;
};
