#pragma once
#include "Game.h"
#include <memory>
#include <span>

class VaelWorld;
struct WorldChunk;

/// Rebuilds the collision of cleaned ground in the background, for worlds in which players and things stand
/// on the dust. Only one job runs for each chunk; what changes meanwhile waits for the next job. Owned by the
/// ground.
class GroundCollisions {
public:
    explicit GroundCollisions(VaelWorld& world) : world(world) {}

    /// Must be called when the chunk's collision no longer fits its ground.
    void QueueCleaningCollision(WorldChunk& chunk);
    /// Puts finished shapes into use, once the cleaned dust has visibly gone.
    void UpdateCleaningCollisions();

private:
    void StartCollisionBake(WorldChunk& chunk);
    void CommitCollisionBake(WorldChunk& chunk);

    VaelWorld& world;
};
