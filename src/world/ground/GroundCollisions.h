#pragma once
#include "Game.h"
#include <memory>
#include <span>

class VaelWorld;
struct WorldChunk;

/// Bakes the collision of cleaned ground in the background, for worlds in which dust carries what stands on
/// it. A chunk has one bake at a time; what changes meanwhile is gathered into the next one. Owned by the
/// ground.
class GroundCollisions {
public:
    explicit GroundCollisions(VaelWorld& world) : world(world) {}

    /// The chunk's collision no longer fits its ground.
    void QueueCleaningCollision(WorldChunk& chunk);
    /// Hands finished shapes over, once the dust has visibly gone.
    void UpdateCleaningCollisions();

private:
    void StartCollisionBake(WorldChunk& chunk);
    void CommitCollisionBake(WorldChunk& chunk);

    VaelWorld& world;
};
