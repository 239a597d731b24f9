#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "engine/tasks/Task.h"
#include "play/rocks/RockTile.h"

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace engine {
class CollisionShape;
class Material;
class Mesh;
struct Instances;
} // namespace engine
class RockTileMaker;
struct VaelRockKit;

/// Shows the loose rocks round the camera, and makes boulders solid near players and all other observers
/// (`WorldGround::AddObserver`). Workers place the rocks tile by tile; the main thread hands them on to be
/// drawn. On the world's object; it does nothing in worlds without a rock kit.
class VaelSurfaceScatter final : public Component {
    COMPONENT(VaelSurfaceScatter);

public:
    static constexpr float ColliderReach = 75; ///< metres round an observer within which boulders are solid

    /// Keeps these places free of pebbles and stones, in place of those from the last call. Call it with
    /// everything that is built. The places where players arrive are always free.
    void KeepClear(std::vector<RockFreeDisc> places);
    /// Clears such a place at once, without waiting until its tiles are built again.
    void SweepAside(const RockFreeDisc& place);

    int LoadedTiles() const { return int(tiles.size()); }
    int RenderedRocks() const;
    int BoulderColliders() const;
    bool IsBoulder(const SceneObject& solid) const;
    /// Whether all tiles that were needed at the last scan are there.
    bool Idle() const { return building.empty() && missing.empty(); }
    std::string Diagnostics() const;

    void LateUpdate();

protected:
    void OnDisabled() override;

private:
    struct Tile {
        std::shared_ptr<const RockTile> rocks;
        int version = 0; ///< of the list of clear places with which it was built
        bool shown = false;
        Ref<SceneObject> colliders;
    };
    struct Build {
        Task<RockTile> task;
        int version;
    };
    using Keys = std::vector<RockTileKey>;

    /// Prepares the rocks once there is ground. False until then, and always in a world without a rock kit.
    bool Bind();
    void FindClearPlaces();
    void FitReach();

    void Scan();
    /// Adds the tiles of a layer within `radius` metres to `into`, and those within `fartherRadius` to
    /// `farther`.
    void Collect(int layer, Vec3 centre, float radius, Keys& into, float fartherRadius = 0,
                 Keys* farther = nullptr) const;
    void LetGo();
    void ShowWanted();
    void StartBuilding();
    void ApplyFinished();
    void MakeSolid(Tile& tile);
    void SweepOff();
    bool SweptRound(Vec3 foot, float width) const;
    std::vector<Instances> ChooseDrawn() const;

    std::shared_ptr<const VaelRockKit> kit;
    std::shared_ptr<const RockTileMaker> maker;
    std::vector<std::shared_ptr<const CollisionShape>> boulderShapes;
    std::array<std::shared_ptr<Material>, 3> materials;
    std::array<float, 3> reach{}; ///< metres within which each layer is drawn

    /// The places without pebbles and stones. Replaced as a whole, since workers may still read the old list.
    std::shared_ptr<const std::vector<RockFreeDisc>> clear;
    std::vector<RockFreeDisc> arrivals, structures;
    int version = 0;

    std::map<RockTileKey, Tile> tiles;
    std::map<RockTileKey, Build> building;
    Keys shown, kept, solid; ///< sorted: tiles to draw, to keep if they are there already, and to make solid
    Keys missing;            ///< by urgency, the most urgent last
    Vec3 viewDirection{0, 1, 0};
    double nextScan = 0;
    RockTileKey sweptOff{};                              ///< the tile whose rocks were last checked for dust
    std::shared_ptr<const std::vector<Instances>> drawn; ///< null after a scan or change, until chosen again
    Ref<SceneObject> root;
};
