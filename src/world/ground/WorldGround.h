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

    /// Starts the world, which takes many frames. Later calls do nothing, so whatever needs the ground may
    /// call this.
    void Start();
    /// Starts the world within the call.
    void StartNow();
    bool Starting() const { return state == State::Starting; }
    bool Ready() const { return state == State::Ready; }
    /// Whether the saved progress is known, so that players can appear where they last stood.
    bool ProgressLoaded() const { return progressLoaded; }
    /// Why the start failed; empty while it hasn't.
    const std::string& Failure() const { return failure; }

    /// The computed ground; null until the start has made it. Shared, because workers may still use it when
    /// the world is gone.
    const std::shared_ptr<const VaelTerrain>& Terrain() const { return terrain; }
    /// Replaces the outlines inside which no dust lies: those of stations and survey sites. Their corners are
    /// directions from the world's centre.
    void SetDustFree(std::span<const std::vector<Vec3>> outlines);
    /// Makes the chunks' meshes; null until the start has made it.
    const std::shared_ptr<const ChunkMesher>& Mesher() const { return mesher; }
    /// The material of the whole ground; null until the start has made it.
    std::shared_ptr<Material> SurfaceMaterial() const;

    /// All chunks, indexed by id; empty until the start has made them.
    std::span<const std::unique_ptr<WorldChunk>> Chunks() const { return chunks; }
    WorldChunk* ChunkAt(Vec3 direction) const;

    /// Adds an object round which the ground is shown in detail, such as the player. Crewmates are observers,
    /// too, but their ground isn't shown in detail here.
    void AddObserver(SceneObject& observer, bool crewmate = false);
    void RemoveObserver(SceneObject& observer);
    std::span<const Ref<SceneObject>> Observers() const { return observers; }
    bool IsCrewmate(const Ref<SceneObject>& observer) const;
    /// Metres from a point in the scene to the camera, or to the nearest observer who isn't a crewmate, if
    /// that is closer.
    float DistanceFromView(Vec3 point) const;
    /// The direction of each observer from the world's centre, as of the last refresh. Zero for crewmates,
    /// and for observers that are gone.
    std::span<const Vec3> ObserverDirections() const;

    /// Shows detail where observers are. `immediate` waits until their ground is there, as after a teleport.
    void RefreshDetails(bool immediate);
    /// A chunk is shown in detail if its middle is within this many metres of an observer who isn't a
    /// crewmate.
    float DetailDistance() const;
    int DetailedChunks() const;
    bool IsTerrainCollider(const Collider& collider) const;
    /// Whether the ground in a direction can be stood on: its collision is loaded.
    bool IsSolid(Vec3 direction) const;
    /// Whether an observer is within `metres` of a point.
    bool SomebodyWithin(float metres, Vec3 point) const;
    /// Distance from the world's centre to the bare ground of the detailed mesh under a direction.
    float MeshGround(Vec3 direction) const;
    /// The ground's point in a direction, as its mesh has it now, and its normal; relative to the world's
    /// centre. Where chunks are shown in detail, this is the bare ground, and differs from the computed one
    /// by decimetres. Elsewhere it is the top of the dust that is left, and differs by metres.
    Vec3 Bedrock(Vec3 direction, Vec3& normal) const;
    /// A distance from the world's centre that is safely below all ground near `position`, which is relative
    /// to that centre. 0 before the start.
    float GroundFloorAt(Vec3 position) const;

    /// The cells on which square foundations stand.
    const VaelSquareGrid squares;

    /// Must be called when a chunk's collision no longer fits its cleaned ground. Only for worlds in which
    /// players and things stand on the dust.
    void QueueCollision(WorldChunk& chunk);
    /// Lowers the chunk's coarse mesh to the dust that is left, in the part between the corners `from` and
    /// `to`. Both are places on the chunk, 0 to 1 each way.
    void RefreshCleanedMesh(WorldChunk& chunk, Vec2 from, Vec2 to);
    /// Shows the dust that is left on a chunk without a loaded mask.
    void BindFarMask(WorldChunk& chunk);
    /// The same for chunks that have just come from a save. Their coarse meshes are updated as well.
    void ShowFarDust(std::span<WorldChunk* const> chunks);

    /// The game time at which a region was finished; −1 while it is open, or early in the ground's start. 0
    /// if that was before the world started, or if there was nothing to clean.
    float CompletionTime(int region) const;

    void Step() override;
    void Release();

private:
    enum class State { Idle, Starting, Ready, Failed };

    Routine StartInSlices(bool blocking);
    void ForgetStart();
    /// For guests: from now on, cleaned ground is read from the copy of the world that the host sent.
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
    std::shared_ptr<VaelTerrain> ownTerrain; ///< the same as `terrain`, but may be changed
    std::shared_ptr<const VaelTerrain> terrain;
    std::shared_ptr<const ChunkMesher> mesher;
    std::shared_ptr<GroundSurface> surface;
    std::shared_ptr<MoonPictures> pictures; ///< none where nothing is drawn
    std::unique_ptr<GroundDetail> detail;
    std::unique_ptr<GroundCollisions> collisions;
    std::vector<std::unique_ptr<WorldChunk>> chunks;
    std::unique_ptr<GroundHorizon> horizon;
    std::vector<Ref<SceneObject>> observers, crewmates; ///< `crewmates` are also in `observers`
    EventToken regionsHeard, reopenedHeard;
    std::vector<float> groundFloors; ///< for `GroundFloorAt`: one for each coarse cell of each chunk
    double nextRefresh = 0;
};
