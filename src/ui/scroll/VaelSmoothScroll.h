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

    float ease = 16; ///< how quickly the list approaches its target: the rate for `Ease`
    bool Gliding() const { return gliding; }
    void Update();

private:
    void OnDisabled() override { gliding = false; }
    void Wheel(PointerEvent& event);

    Ref<ScrollView> scroll;
    float step;       // units per notch of the mouse wheel
    float target = 0; // position to glide to, in units from the top of the list
    // Where this component left the list. If the list is elsewhere now, something else has moved it.
    float placed = 0;
    bool gliding = false;
};
