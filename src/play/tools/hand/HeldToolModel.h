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

/// The tool in the player's hand as they see it themselves: its model below their eyes, which are its space.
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
    void WarmDraw();                           ///< draws also what isn't seen yet

    /// In the eyes' space. The handle's turn leans it on the head, from upright; only brooms have such a one.
    void Place(Vec3 position, Quat rotation, Quat handleTurn);
    /// Brings what is carried before the wall in which it would stand: so much nearer and smaller, it looks
    /// the same. `use` is 0 for a carried tool, 1 for one on the ground, which stays where it is.
    void KeepBeforeWalls(float use);

    // From the tool's space into the scene, for what moves with the handle: as if it stood upright
    Vec3 HandlePoint(Vec3 point) const;
    Vec3 HandleAxis(Vec3 axis) const;

private:
    Ref<SceneObject> root, tool, handle;
    std::vector<Ref<Renderer>> parts;
    Ref<VaelToolDustGauge> gauge;
    std::map<std::string, Ref<SceneObject>, std::less<>> made; ///< by prefab
};
