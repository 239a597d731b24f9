#pragma once
#include "Game.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Colour.h"

/// The capsule in which the big sweeper fires its dust to a catcher. Another one is shown in its launcher. On
/// the capsule's model.
class VaelLaunchCapsule final : public Component {
    COMPONENT(VaelLaunchCapsule);

public:
    // The model sets `flames` and `leds`
    std::vector<Ref<Renderer>> flames;
    std::vector<Ref<Renderer>> leds; ///< of its gauge, in the order in which they light up
    Colour ledOn{0.1f, 0.85f, 1, 1}, ledOff{0.01f, 0.03f, 0.04f, 1};

    /// Shows how many kilograms it holds, and how strongly its engine burns, 0 to 1.
    void Show(double kilograms, float flame);

private:
    int lit = -1;
    bool burns = true;
    std::vector<Vec3> flameScales; ///< their sizes in the model
};
