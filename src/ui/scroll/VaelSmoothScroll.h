#pragma once
#include "Game.h"
#include "engine/ui/ElementEvents.h"

namespace engine {
class ScrollView;
}

/// Lets a list glide when the mouse wheel turns. On the object of its `ScrollView`.
class VaelSmoothScroll final : public Component {
    COMPONENT(VaelSmoothScroll);

public:
    VaelSmoothScroll();

    float ease = 16; ///< the share of the way that it covers a second, as a rate
    bool Gliding() const { return gliding; }
    void Update();

private:
    void OnDisabled() override { gliding = false; }
    void Wheel(PointerEvent& event);

    Ref<ScrollView> scroll;
    float step;       // units a notch
    float target = 0; // positions, from the top of the list
    float placed = 0; // where it was left; elsewhere, somebody else has moved it
    bool gliding = false;
};
