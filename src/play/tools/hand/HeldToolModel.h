#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"
#include "rules/tools/VaelToolDefinition.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

class VaelToolDustGauge;
namespace engine {
class Renderer;
class SceneObject;
} // namespace engine

/// The tool in the player's hand in first person: a model that moves in the space of their eyes. Each tool's
/// model is made once, and kept until `Forget`. Owned by `VaelBrush`.
class HeldToolModel {
public:
    ~HeldToolModel();

    /// Shows this tool and no other.
    void Take(const VaelToolDefinition& definition, SceneObject& eyes);
    void SetShown(bool on);
    void Forget(std::string_view prefab);

    SceneObject* Tool() const { return tool; } ///< null before the first `Take`, or once forgotten
    void ShowFill(float fraction);             ///< 0 to 1, of the tool's own tank
    void WarmDraw(); ///< while the game loads: also draws parts that aren't visible yet

    /// Places the tool in the eyes' space. `handleTurn` leans the handle, from upright, while the head stays
    /// as it is. It has no effect on tools without a separate handle.
    void Place(Vec3 position, Quat rotation, Quat handleTurn);
    /// Keeps a carried tool from sticking into a wall: see `::KeepBeforeWalls`.
    void KeepBeforeWalls(float use);

    // These convert a point or direction of the handle from the tool's space to the scene. It is given as if
    // the handle were upright.
    Vec3 HandlePoint(Vec3 point) const;
    Vec3 HandleAxis(Vec3 axis) const;

private:
    Ref<SceneObject> root, tool, handle;
    std::vector<Ref<Renderer>> parts;
    Ref<VaelToolDustGauge> gauge;
    std::map<std::string, Ref<SceneObject>, std::less<>> made; ///< by prefab; by tool id if there is none
};
