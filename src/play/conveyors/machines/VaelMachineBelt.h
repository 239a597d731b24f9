#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"

/// The short belt within a machine through which capsules pass, and the arm that steers them to their way
/// out. On the machine's model; metres and degrees.
class VaelMachineBelt final : public Component {
    COMPONENT(VaelMachineBelt);

public:
    // The model sets these
    Ref<MeshRenderer> slats;
    Ref<SceneObject> selector; ///< or none: turns about its own y axis
    float pitch = 0.082f;      ///< from slat to slat
    float end = 1.6f;          ///< how long the strip of slats is
    Vec2 selectorTip{0};       ///< from the hinge: across, and along the belt
    float selectorSwing = 0;   ///< for capsules that leave on the hinge's positive x side
};
