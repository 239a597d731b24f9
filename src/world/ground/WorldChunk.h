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

/// What a worker makes for a chunk that is to be shown in detail.
struct ChunkDetail {
    std::shared_ptr<const ChunkMeshData> data;
    std::shared_ptr<Mesh> mesh;
    /// What carries players and things: the bare ground, or the dust in worlds where it is solid.
    CollisionShape::Pointer bedrock;
};

/// A chunk's meshes. Kept by `world/ground`.
struct ChunkShape {
    std::shared_ptr<Mesh> coarse, detailed;
    std::vector<Vec3> coarseVertices; ///< lowered where dust was cleaned
    Task<ChunkDetail> detailTask;
    /// The data of the detailed mesh, with all its dust. Null while the chunk is far.
    std::shared_ptr<const ChunkMeshData> detail;
    bool leaving = false;  ///< near, but no longer wanted: its shape sinks back into the coarse one
    float shownDetail = 0; ///< 0: the detailed mesh still lies on the coarse one, 1: it has its own shape
    Vec3 groundEye;
    float groundScale = 0;     ///< the last `scale` given to `GroundTriangles::BuildGround`; 0: none yet
    bool pictureOld = false;   ///< the picture of its dust shows old states of sections
    bool sectionsDone = false; ///< a section on it may be finished
    /// A picture of where stations and survey sites keep dust off. Empty until it is needed; then null if
    /// they don't touch the chunk.
    std::optional<std::shared_ptr<Texture>> dustFree;
    double shinesUntil = 0; ///< game time when the wave of a finished section is over; 0: there is none
};

/// Collision that follows the cleaned ground. Kept by `world/ground`.
struct ChunkCollision {
    Task<CollisionShape::Pointer> task;
    int revision = 0, bakingRevision = 0;
    double readyAt = 0;
};

/// What was cleaned on a chunk. Kept by `world/dust`.
struct ChunkCleaning {
    std::unique_ptr<VaelCleanMask> mask; ///< null unless it is loaded
    std::shared_ptr<const CoarseDust> coarseDust;
    std::shared_ptr<Texture> coarseTexture;
    std::set<int> refined;
    Task<std::shared_ptr<VaelChunkSnapshot>> loading;
    float lastChange = 0, loadedAt = 0;
    float compactAfter = 0; ///< game time; 0: nothing to compact
    int strokesWaiting = 0;
    bool strokeAsked = false; ///< a stroke needs its saved state, even if no player is near
};

/// Which state of a chunk the save holds. Kept by `world/save`.
struct ChunkSaving {
    bool archived = false; ///< its clean state can be read from the save, or a guest's `CrewGround`
    bool dirty = false;    ///< changed since the last save
    int revision = 0, savedRevision = 0;
    std::shared_ptr<VaelChunkSnapshot> pending;
};

/// One square patch of the moon's ground. `WorldGround` owns them all, indexed by id. Each folder that works
/// on the ground keeps its part of a chunk's state here.
struct WorldChunk {
    WorldChunk();
    ~WorldChunk();

    int id = 0;
    ChunkAddress address;
    Vec3 direction; ///< of its centre
    Vec3 centre;    ///< where its object stands, relative to the world's centre; meshes are relative to it
    Ref<SceneObject> object; ///< none in tests of the dust alone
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
