#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "player/body/AstronautMotions.h"
#include "player/body/AstronautState.h"
#include "tools/pose/VaelToolHoldPose.h"

#include <map>
#include <optional>
#include <vector>

class VaelWalker;
class VaelWorld;
namespace engine {
class Animator;
class Renderer;
} // namespace engine

/// Moves an astronaut's model as he moves: blends his movements, puts his boots on the dust and his gloves on what he
/// holds. On the object of the player or of a crewmate, whose model hangs below it.
class VaelPlayerVisual final : public Component {
    COMPONENT(VaelPlayerVisual);

public:
    // Given by whoever makes the astronaut
    Ref<VaelWalker> walker; ///< the player at this machine; none for a crewmate
    Ref<VaelWorld> world;
    Ref<Animator> animator; ///< on the model's root
    AstronautMotions motions;

    /// What he does. Of a crewmate, whoever hears from him writes it.
    AstronautState state;

    bool hiddenForView = false; ///< the player sees something else from here
    bool ragdoll = false;       ///< physics moves his body
    int footfalls = 0;          ///< how often a boot came down

    /// Where the model's root is on this object while he stands.
    Vec3 ModelRest() const;

    /// Makes the copy of a tool that others see in his hand, so that the first look at it costs nothing.
    void WarmHeldTool(const ToolPtr& tool);

    void Update();
    void LateUpdate();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};
