#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

class VaelTerrain;
class VaelWorld;
struct WorldChunk;
namespace engine {
class Collider;
class Material;
class SceneObject;
} // namespace engine

/// The ground of the moon: its computed shape, the chunks that show it near and far, and its collision. Owned by the
/// world; main thread only.
class WorldGround {
public:
    explicit WorldGround(VaelWorld& world);
    ~WorldGround();

    /// Starts the world once, over many frames; later calls do nothing. Whoever needs the ground first calls it.
    void Start();
    /// The same within the call, without slices.
    void StartNow();
    bool Starting() const { return starting; }
    bool Ready() const { return ready; }
    /// Why the start failed; empty while it hasn't.
    const std::string& Failure() const { return failure; }

    /// The computed ground; none before the start. Shared, because workers may still ask when the world is gone.
    const std::shared_ptr<const VaelTerrain>& Terrain() const { return terrain; }
    const std::shared_ptr<Material>& SurfaceMaterial() const { return material; }

    std::span<const std::unique_ptr<WorldChunk>> Chunks() const { return chunks; }
    WorldChunk* ChunkAt(Vec3 direction) const;

    /// Those round whom the ground is shown in detail: the player, vehicles.
    void AddObserver(SceneObject& observer);
    void RemoveObserver(SceneObject& observer);
    std::span<const Ref<SceneObject>> Observers() const { return observers; }
    std::span<const Vec3> ObserverDirections() const { return observerDirections; }

    /// Shows detail where observers are. `immediate` waits until their ground is there, as after a teleport.
    void RefreshDetails(bool immediate);
    bool IsTerrainCollider(const Collider& collider) const;
    /// Distance from the world's centre to the bare ground of the detailed mesh under a direction.
    float MeshGround(Vec3 direction) const;
    /// The lowest ground around a place, as a distance from the centre; 0 while it can't be told.
    float GroundFloorAt(Vec3 position) const;

    /// A chunk's collision no longer fits its cleaned ground.
    void QueueCollision(WorldChunk& chunk);
    void UpdateCollisions();
    /// Lowers the chunk's distant mesh to the dust that is left, within a part of it.
    void RefreshCleanedMesh(WorldChunk& chunk, Vec2 from, Vec2 to);
    void BindFarMask(WorldChunk& chunk);

    /// Towards the sun from here, at length 1.
    Vec3 SunDirection() const;

    // For the world's frame and life
    void SetFrameValues();
    void RefreshWhenDue();
    void RecoverRendering();
    void Release();

private:
    VaelWorld& world;
    bool starting = false, ready = false;
    std::string failure;
    std::shared_ptr<const VaelTerrain> terrain;
    std::shared_ptr<Material> material;
    std::vector<std::unique_ptr<WorldChunk>> chunks;
    std::vector<Ref<SceneObject>> observers;
    std::vector<Vec3> observerDirections;
};
