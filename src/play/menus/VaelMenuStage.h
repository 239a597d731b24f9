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
        Vec3 position{0}; ///< of the camera, from the astronaut's feet; it looks along +z
        float across = 0; ///< where the astronaut stands in the picture: −1 is its left border, 1 the right
        float pitch = 0;  ///< degrees; positive looks down
    };
    // Given by the scene
    Ref<Camera> view;
    Shot home, panel, closeUp;
    float sway = 0.05f; ///< metres

    bool panelOpen = false;  ///< something wide covers the left: the astronaut stands farther to the right
    bool lookEdited = false; ///< near enough to see the astronaut's eyes

    void LateUpdate();

private:
    Quat Aim(const Shot& shot) const;

    float toPanel = 0, toCloseUp = 0;
};
