#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/physics/CollisionShape.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelChunkSnapshot.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/ground/ChunkMeshData.h"

#include <memory>
#include <optional>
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

/// Its meshes. Kept by `world/ground`.
struct ChunkShape {
    std::shared_ptr<Mesh> coarse, detailed;
    std::vector<Vec3> coarseVertices; ///< lowered where dust was cleaned
    Task<ChunkDetail> detailTask;
    /// The detailed mesh as prepared, with all its dust; while it is near.
    std::shared_ptr<const ChunkMeshData> detail;
    bool leaving = false;  ///< near, but no longer wanted: its shape sinks back into the coarse one
    float shownDetail = 0; ///< 0: the detailed mesh still lies on the coarse one, 1: it has its own shape
    Vec3 groundEye;
    float groundScale = 0;                            ///< for which its triangles were last built; 0: never
    bool pictureOld = false;                          ///< of its dust: more sections are finished now
    bool sectionsDone = false;                        ///< some section of it is finished
    std::optional<std::shared_ptr<Texture>> dustFree; ///< where buildings keep dust off; unknown at first
    double shinesUntil = 0;                           ///< game time; 0: no wave runs over it
};

/// Collision that follows the cleaned ground. Kept by `world/ground`.
struct ChunkCollision {
    Task<CollisionShape::Pointer> task;
    int revision = 0, bakingRevision = 0;
    double readyAt = 0;
};

/// What was cleaned. Kept by `world/dust`.
struct ChunkCleaning {
    std::unique_ptr<VaelCleanMask> mask; ///< while it is loaded
    std::shared_ptr<const CoarseDust> coarseDust;
    std::shared_ptr<Texture> coarseTexture;
    std::set<int> refined;
    Task<std::shared_ptr<VaelChunkSnapshot>> loading;
    float lastChange = 0, loadedAt = 0;
    float compactAfter = 0; ///< game time; 0: nothing to compact
    int strokesWaiting = 0;
    bool strokeAsked = false; ///< for its saved state, though it is far from everybody
};

/// What the save has of it. Kept by `world/save`.
struct ChunkSaving {
    bool archived = false; ///< the store has its clean state
    bool dirty = false;    ///< changed since the last save
    int revision = 0, savedRevision = 0;
    std::shared_ptr<VaelChunkSnapshot> pending;
};

/// One square patch of the moon's ground. The ground keeps them all, at their ids; each folder that works on
/// the ground keeps its part of a chunk's state here.
struct WorldChunk {
    WorldChunk();
    ~WorldChunk();

    int id = 0;
    ChunkAddress address;
    Vec3 direction; ///< of its centre
    Vec3 centre;    ///< where its object stands, relative to the world's centre; meshes are relative to it
    Ref<SceneObject> object; ///< none in a world without ground
    Ref<MeshRenderer> renderer;
    Ref<MeshCollider> collider;
    bool near = false; ///< shown in detail

    ChunkShape shape;
    ChunkCollision collision;
    ChunkCleaning cleaning;
    ChunkSaving saving;

    int bankRevision = 0; ///< raised whenever its dust banks must be rebuilt
    std::unique_ptr<ChunkBanks> banks;
};
