#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Camera;
}

/// Moves the camera of the main menu: it glides between the places that suit what is open, and is never quite
/// still. On the menu scene's astronaut.
class VaelMenuStage final : public Component {
    COMPONENT(VaelMenuStage);

public:
    struct Shot {
        Vec3 position{0}; ///< of the camera; the astronaut is at the origin and looks roughly towards −z
        float across = 0; ///< where the astronaut stands in the picture: −1 is its left border, 1 the right
        float pitch = 0;  ///< degrees; positive looks down
    };
    // Set by the scene
    Ref<Camera> view;
    Shot home, panel, closeUp;
    float sway = 0.05f; ///< metres that the camera drifts to each side

    bool panelOpen = false;  ///< a wide panel covers the left: the astronaut is shown farther right
    bool lookEdited = false; ///< the astronaut's look is being edited: the camera comes closer

    void LateUpdate();

private:
    Quat Aim(const Shot& shot) const;

    float toPanel = 0, toCloseUp = 0;
};
