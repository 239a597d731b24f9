#pragma once
#include "Game.h"
#include "engine/ui/ElementEvents.h"

namespace engine {
class ScrollView;
}

/// Makes a list glide when the mouse wheel turns. Put it on the object of its `ScrollView`.
class VaelSmoothScroll final : public Component {
    COMPONENT(VaelSmoothScroll);

public:
    VaelSmoothScroll();

    float ease = 16; ///< how quickly it approaches the target, a second
    bool Gliding() const { return gliding; }
    void Update();

private:
    void OnDisabled() override { gliding = false; }
    void Wheel(PointerEvent& event);

    Ref<ScrollView> scroll;
    float step;       // units a notch
    float target = 0; // positions, from the top of the list
    float placed = 0; // where this left the list; if it is elsewhere, something else has moved it
    bool gliding = false;
};
