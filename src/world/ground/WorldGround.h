#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Routine.h"
#include "rules/places/VaelSquareGrid.h"
#include "world/Topic.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

class ChunkMesher;
class GroundCollisions;
class GroundDetail;
class GroundSurface;
class GroundHorizon;
class MoonPictures;
class VaelRegions;
class VaelTerrain;
class VaelWorld;
struct CrewWorldCopy;
struct WorldChunk;
namespace engine {
class Collider;
class Material;
class Mesh;
class SceneObject;
} // namespace engine

/// The ground of the moon: its computed shape, the chunks that show it near and far, and its collision. Owned
/// by the world; main thread only.
class WorldGround : public Topic {
public:
    explicit WorldGround(VaelWorld& world);
    ~WorldGround();

    /// Starts the world once, over many frames; later calls do nothing. Whoever needs the ground first calls
    /// it.
    void Start();
    /// Starts the world before the call returns.
    void StartNow();
    bool Starting() const { return state == State::Starting; }
    bool Ready() const { return state == State::Ready; }
    /// Whether it is known what earlier sessions left: then players may arrive where they stood last.
    bool ProgressLoaded() const { return progressLoaded; }
    /// Why the start failed; empty while it hasn't.
    const std::string& Failure() const { return failure; }

    /// The computed ground; none until the start has made it. Shared, because workers may still ask when the
    /// world is gone.
    const std::shared_ptr<const VaelTerrain>& Terrain() const { return terrain; }
    /// Replaces the outlines, corner by corner as directions, in which no dust lies: under foundations and
    /// stations.
    void SetDustFree(std::span<const std::vector<Vec3>> outlines);
    /// The shape of its meshes; none before the start.
    const std::shared_ptr<const ChunkMesher>& Mesher() const { return mesher; }
    /// What the ground wears; none before the start.
    std::shared_ptr<Material> SurfaceMaterial() const;

    /// All chunks by their ids; none until the start has made them.
    std::span<const std::unique_ptr<WorldChunk>> Chunks() const { return chunks; }
    WorldChunk* ChunkAt(Vec3 direction) const;

    /// Adds an object round which the ground is shown in detail: the player, vehicles.
    void AddObserver(SceneObject& observer, bool crewmate = false);
    void RemoveObserver(SceneObject& observer);
    std::span<const Ref<SceneObject>> Observers() const { return observers; }
    bool IsCrewmate(const Ref<SceneObject>& observer) const;
    /// Metres from a point in the scene to the camera, or to an observer who isn't a crewmate.
    float DistanceFromView(Vec3 point) const;
    /// Towards each observer from the world's centre, as of the last refresh; zero for one that is gone.
    std::span<const Vec3> ObserverDirections() const;

    /// Shows detail where observers are. `immediate` waits until their ground is there, as after a teleport.
    void RefreshDetails(bool immediate);
    /// Metres round an observer within which chunks are shown in detail.
    float DetailDistance() const;
    int DetailedChunks() const;
    bool IsTerrainCollider(const Collider& collider) const;
    /// Whether the ground in a direction carries what stands on it: its collision is there.
    bool IsSolid(Vec3 direction) const;
    /// Whether an observer is within `metres` of a point.
    bool SomebodyWithin(float metres, Vec3 point) const;
    /// Distance from the world's centre to the bare ground of the detailed mesh under a direction.
    float MeshGround(Vec3 direction) const;
    /// The bare ground in a direction as it is drawn and carries, relative to the centre, and its normal: off
    /// the computed one by decimetres near an observer, by metres far away.
    Vec3 Bedrock(Vec3 direction, Vec3& normal) const;
    /// A distance from the centre that is safely below all ground around a place, relative to the centre; 0
    /// before the start.
    float GroundFloorAt(Vec3 position) const;

    /// The cells on which square foundations stand.
    const VaelSquareGrid squares;

    /// A chunk's collision no longer fits its cleaned ground. Only for worlds in which dust carries.
    void QueueCollision(WorldChunk& chunk);
    /// Lowers the chunk's distant mesh to the dust that is left, within a part of it.
    void RefreshCleanedMesh(WorldChunk& chunk, Vec2 from, Vec2 to);
    /// Shows the dust that is left on a chunk without a loaded mask.
    void BindFarMask(WorldChunk& chunk);
    /// The same for chunks that have just come from a save, whose distant meshes follow, too.
    void ShowFarDust(std::span<WorldChunk* const> chunks);

    /// The game time at which a region was finished; −1 while it is open, 0 when that was before the world
    /// started.
    float CompletionTime(int region) const;

    void Step() override;
    void Release();

private:
    enum class State { Idle, Starting, Ready, Failed };

    Routine StartInSlices(bool blocking);
    void ForgetStart();
    /// A guest's dust comes from the copy that their host gave them.
    void ReadFrom(std::shared_ptr<const CrewWorldCopy> copy);
    void SetFrameValues();
    void AddChunk(std::vector<Vec3> vertices, std::shared_ptr<Mesh> mesh);
    void MakeFloors();
    void LowerCoarse(WorldChunk& chunk, Vec2 from, Vec2 to) const;
    void ShowCoarse(WorldChunk& chunk);
    /// The point of the ground in a direction, lowered by the dust that was cleaned there.
    Vec3 CleanedPoint(Vec3 direction) const;

    VaelWorld& world;
    State state = State::Idle;
    bool progressLoaded = false;
    std::string failure;
    std::shared_ptr<VaelTerrain> ownTerrain; ///< the same as the next one
    std::shared_ptr<const VaelTerrain> terrain;
    std::shared_ptr<const ChunkMesher> mesher;
    std::shared_ptr<GroundSurface> surface;
    std::shared_ptr<MoonPictures> pictures; ///< none where nothing is drawn
    std::unique_ptr<GroundDetail> detail;
    std::unique_ptr<GroundCollisions> collisions;
    std::vector<std::unique_ptr<WorldChunk>> chunks;
    std::unique_ptr<GroundHorizon> horizon;
    std::vector<Ref<SceneObject>> observers, crewmates; ///< the second are some of the first
    EventToken regionsHeard, reopenedHeard;
    std::vector<float> groundFloors; ///< for each coarse cell of each chunk
    double nextRefresh = 0;
};
