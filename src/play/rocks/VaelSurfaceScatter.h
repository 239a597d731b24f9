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

/// Shows the loose rocks round the camera, and makes the boulders round every observer solid. Workers place
/// them tile by tile; the main thread only hands them on to be drawn. On the world's object, in worlds with a
/// rock kit.
class VaelSurfaceScatter final : public Component {
    COMPONENT(VaelSurfaceScatter);

public:
    static constexpr float ColliderReach = 75; ///< metres round an observer within which boulders are solid

    /// Pebbles and stones keep clear of these places from now on, as they do of those where players arrive.
    /// For whatever is built.
    void KeepClear(std::vector<RockFreeDisc> places);
    /// Takes away at once what lies in such a place, until the tiles there are laid anew.
    void SweepAside(const RockFreeDisc& place);

    int LoadedTiles() const { return int(tiles.size()); }
    int RenderedRocks() const;
    int BoulderColliders() const;
    bool IsBoulder(const SceneObject& solid) const;
    bool Idle() const {
        return building.empty() && missing.empty();
    } ///< all rocks wanted at the last look are there
    std::string Diagnostics() const;

    void LateUpdate();

protected:
    void OnDisabled() override;

private:
    struct Tile {
        std::shared_ptr<const RockTile> rocks;
        int version = 0; ///< of the clear places that it respects
        bool shown = false;
        Ref<SceneObject> colliders;
    };
    struct Build {
        Task<RockTile> task;
        int version;
    };
    using Keys = std::vector<RockTileKey>; ///< sorted

    /// False while the world has no ground, and for ever without a kit.
    bool Bind();
    void FindClearPlaces();
    void FitReach();

    void Scan();
    /// Adds the tiles of a layer within a distance, and those within a greater one to `farther`.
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

    /// Replaced as a whole: workers may still read the old ones.
    std::shared_ptr<const std::vector<RockFreeDisc>> clear;
    std::vector<RockFreeDisc> arrivals, structures;
    int version = 0;

    std::map<RockTileKey, Tile> tiles;
    std::map<RockTileKey, Build> building;
    Keys shown, kept, solid; ///< tiles to draw, to go on drawing while they are there, and to make solid
    Keys missing;            ///< not sorted: the most urgent last
    Vec3 viewDirection{0, 1, 0};
    double nextScan = 0;
    RockTileKey sweptOff{};                              ///< the last tile that was looked at
    std::shared_ptr<const std::vector<Instances>> drawn; ///< in each frame; none: to be chosen anew
    Ref<SceneObject> root;
};
