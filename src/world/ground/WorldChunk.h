#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/physics/CollisionShape.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelChunkSnapshot.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/ground/ChunkMeshData.h"

#include <memory>
#include <set>
#include <vector>

namespace engine {
class Mesh;
class MeshCollider;
class MeshRenderer;
class SceneObject;
class Texture;
} // namespace engine
struct ChunkBanks;

/// What a worker makes for a chunk that is to be shown near.
struct ChunkDetail {
    std::shared_ptr<const ChunkMeshData> data;
    std::shared_ptr<Mesh> mesh;
    CollisionShape::Pointer bedrock; ///< the bare ground under the dust
};

/// One square patch of the moon's ground. The ground keeps them all, at their ids; each folder that works on
/// the ground keeps its part of a chunk's state here.
struct WorldChunk {
    WorldChunk();
    ~WorldChunk();

    // The place, and what stands there
    int id = 0;
    ChunkAddress address;
    Vec3 direction; ///< of its centre
    Vec3 centre;    ///< where its object stands, relative to the world's centre; meshes are relative to it
    Ref<SceneObject> object; ///< none in a world without ground
    Ref<MeshRenderer> renderer;
    Ref<MeshCollider> collider;

    // Meshes (world/ground)
    std::shared_ptr<Mesh> coarse, detailed;
    Task<ChunkDetail> detailTask;
    std::shared_ptr<const ChunkMeshData>
        detail;                       ///< the detailed mesh as prepared, with all its dust; while it is near
    std::vector<Vec3> coarseVertices; ///< lowered where dust was cleaned
    bool near = false;
    bool leaving = false;  ///< near, but no longer wanted: its shape sinks back into the coarse one
    float shownDetail = 0; ///< 0: the detailed mesh still lies on the coarse one, 1: it has its own shape
    Vec3 groundEye;
    float groundScale = 0; ///< for which its triangles were last built; 0: never

    // Collision that follows the cleaned ground (world/ground)
    Task<CollisionShape::Pointer> collisionTask;
    int collisionRevision = 0, bakingRevision = 0;
    double collisionReadyAt = 0;

    // Clean state (dust/masks)
    std::unique_ptr<VaelCleanMask> mask; ///< while it is loaded
    std::shared_ptr<const CoarseDust> coarseDust;
    std::shared_ptr<Texture> coarseTexture;
    std::set<int> refined;
    Task<std::shared_ptr<VaelChunkSnapshot>> loading;
    float lastDustChange = 0, loadedAt = 0;
    float compactAfter = 0; ///< game time; 0: nothing to compact
    int strokesWaiting = 0;
    bool strokeAsked = false; ///< for its saved state, though it is far from everybody

    // Saving (save)
    bool archived = false; ///< the store has its clean state
    bool dirty = false;    ///< changed since the last save
    int revision = 0, savedRevision = 0;
    std::shared_ptr<VaelChunkSnapshot> pendingSnapshot;

    // Dust banks (dust/view)
    int bankRevision = 0; ///< raised whenever its banks must be rebuilt
    std::unique_ptr<ChunkBanks> banks;
};
