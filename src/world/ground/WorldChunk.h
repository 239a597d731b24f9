#pragma once
#include "Game.h"
#include "dust/masks/VaelCleanMask.h"
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Task.h"
#include "save/records/VaelChunkSnapshot.h"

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
class VaelCleanMask;
struct ChunkBanks;
struct ChunkCollision;

/// The vertices of a chunk's ground as a worker prepares them: side × side of them, row by row, at the top of the dust.
/// The colours carry crater weight, rim weight, dust amount and dust depth in metres.
struct ChunkMeshData {
    std::vector<Vec3> vertices, normals;
    std::vector<Vec4> colours;
    std::vector<Vec2> atlas;
};

/// One square patch of the moon's ground. The ground keeps them all, at their ids; each folder that works on the ground
/// keeps its part of a chunk's state here.
struct WorldChunk {
    WorldChunk();
    ~WorldChunk();

    // The place, and what stands there
    int id = 0, face = 0, x = 0, y = 0;
    Vec3 direction; ///< of its centre
    Ref<SceneObject> object;
    Ref<MeshRenderer> renderer;
    Ref<MeshCollider> collider;

    // Meshes (world/ground)
    std::shared_ptr<Mesh> coarse, detailed;
    Task<ChunkMeshData> detailTask;
    std::shared_ptr<const ChunkMeshData> detail; ///< as prepared, at the top of the dust; while it is near
    std::vector<Vec3> coarseVertices;            ///< lowered where dust was cleaned
    std::vector<Vec3> detailedVertices;
    bool near = false;
    Vec3 groundEye;
    float groundScale = 0; ///< for which its triangles were last built; 0: never
    std::unique_ptr<ChunkCollision> collision;

    // Clean state (dust/masks)
    std::unique_ptr<VaelCleanMask> mask; ///< while it is loaded
    std::shared_ptr<const CoarseDust> coarseDust;
    std::shared_ptr<Texture> coarseTexture;
    std::set<int> refined;
    Task<std::shared_ptr<VaelChunkSnapshot>> loading;
    float lastDustChange = 0, loadedAt = 0;
    float compactAfter = 0; ///< game time; 0: nothing to compact
    int strokesWaiting = 0;

    // Saving (save)
    bool archived = false; ///< the store has its clean state
    bool dirty = false;    ///< changed since the last save
    int revision = 0, savedRevision = 0;
    std::shared_ptr<VaelChunkSnapshot> pendingSnapshot;

    // Dust banks (dust/view)
    int bankRevision = 0; ///< raised whenever its banks must be rebuilt
    std::unique_ptr<ChunkBanks> banks;
};
