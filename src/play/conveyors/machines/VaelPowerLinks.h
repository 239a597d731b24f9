#pragma once
#include "Game.h"
#include "engine/graphics/LineRenderer.h"
#include "rules/records/Ids.h"
#include "world/conveyors/MachinePower.h"

class VaelWorld;

/// Draws arcs between panels and machines while the player holds the building tool: near the player, to all
/// machines that run; in the whole power grid of the panel or machine that they look at; or from one that
/// they are placing. On the player's object.
class VaelPowerLinks final : public Component {
    COMPONENT(VaelPowerLinks);

public:
    /// Call this in each frame in which the player looks at this machine or panel.
    void LookAt(StructureId id);

    void LateUpdate();

private:
    struct Arc {
        Vec3 from, to;
        float width, strength;
        bool operator==(const Arc&) const = default;
    };
    struct Line {
        Ref<LineRenderer> renderer;
        Arc arc{};
    };
    void ShowPreview(const MachinePower::Place& place);
    void ShowGrid();
    void ShowAround();
    void Link(StructureId panel, StructureId machine, float strength);
    void Ring(Vec3 centre, float radius);
    void Draw();
    LineRenderer& MakeLine(const char* name);

    Ref<VaelWorld> world;
    Ref<SceneObject> holder;
    std::shared_ptr<Material> material;
    std::vector<Arc> arcs; ///< all that should be shown now
    std::vector<Line> lines;
    Ref<LineRenderer> ring;
    StructureId looked;
    uint64_t lookedIn = 0; ///< the frame of the last `LookAt`
    double nextLook = 0;   ///< unscaled time of the next update of `arcs`
    std::vector<StructureId> found;
};
