#include "world/ground/GroundCollisions.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/MeshData.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/MeshCollider.h"
#include "services/dev/VaelMarkers.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/ChunkMesher.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

void GroundCollisions::QueueCleaningCollision(WorldChunk& chunk) {
    chunk.collision.revision++;
    if (!chunk.collision.task) StartCollisionBake(chunk);
}

void GroundCollisions::StartCollisionBake(WorldChunk& chunk) {
    ProfileScope scope(VaelMarkers::CollisionBake);
    // The worker gets a copy of the heights, so that it shares nothing with the main thread.
    ChunkGrid grid{world.settings.chunksPerFace};
    int cells = world.settings.coarseResolution * world.settings.detailMultiplier, side = cells + 1;
    MeshData ground;
    ground.positions.resize(chunk.shape.detail->vertices.size());
    for (int i = 0; i < side * side; i++) {
        Vec3 direction =
            grid.Direction(chunk.address, float(i % side) / float(cells), float(i / side) / float(cells));
        float cleaned = 1 - Smoothstep(world.dust.RemainingAt(direction));
        ground.positions[size_t(i)] = chunk.shape.detail->Lowered(size_t(i), cleaned) - chunk.centre;
    }
    chunk.collision.bakingRevision = chunk.collision.revision;
    chunk.collision.readyAt = Time::Now() + world.settings.cleaningAnimationDuration;
    chunk.collision.task = RunTask([ground = std::move(ground), cells]() mutable {
        ground.indices = ChunkMesher::Triangles(cells);
        return CollisionShape::Triangles(ground);
    });
}

void GroundCollisions::CommitCollisionBake(WorldChunk& chunk) {
    ProfileScope scope(VaelMarkers::CollisionBake);
    auto task = std::exchange(chunk.collision.task, {});
    if (chunk.collider) chunk.collider->SetShape(task.Result());
}

void GroundCollisions::UpdateCleaningCollisions() {
    ProfileScope scope(VaelMarkers::CleaningCollisions);
    for (auto& chunk : world.ground.Chunks()) {
        if (!chunk->collision.task.Done() || Time::Now() < chunk->collision.readyAt) continue;
        CommitCollisionBake(*chunk);
        if (chunk->near && chunk->collision.revision != chunk->collision.bakingRevision)
            StartCollisionBake(*chunk);
    }
}
