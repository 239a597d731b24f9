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

/// The tool in the player's hand as they see it themselves: a model that moves in the space of their eyes.
/// Each tool's model is made once. Owned by `VaelBrush`.
class HeldToolModel {
public:
    ~HeldToolModel();

    /// Shows this tool and no other.
    void Take(const VaelToolDefinition& definition, SceneObject& eyes);
    void SetShown(bool on);
    void Forget(std::string_view prefab);

    SceneObject* Tool() const { return tool; } ///< none before the first
    void ShowFill(float fraction);             ///< of the tool's own tank
    void WarmDraw();                           ///< also draws what isn't visible yet

    /// In the eyes' space. `handleTurn` leans the handle on the head, from upright; only brooms have such a
    /// handle.
    void Place(Vec3 position, Quat rotation, Quat handleTurn);
    /// Moves a carried tool in front of the wall that it would stick into. It gets smaller as it gets nearer,
    /// so it looks the same. `use` is 0 for a carried tool, 1 for one on the ground, which stays where it is.
    void KeepBeforeWalls(float use);

    // From the tool's space into the scene, for what moves with the handle; given as if the tool stood
    // upright
    Vec3 HandlePoint(Vec3 point) const;
    Vec3 HandleAxis(Vec3 axis) const;

private:
    Ref<SceneObject> root, tool, handle;
    std::vector<Ref<Renderer>> parts;
    Ref<VaelToolDustGauge> gauge;
    std::map<std::string, Ref<SceneObject>, std::less<>> made; ///< by prefab
};
