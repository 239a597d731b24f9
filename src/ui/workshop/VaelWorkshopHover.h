#pragma once
#include "Game.h"
#include "engine/ui/ElementEvents.h"

/// Tells a screen about the pointer on one of its elements.
class VaelWorkshopHover final : public Component {
    COMPONENT(VaelWorkshopHover);

public:
    VaelWorkshopHover();

    std::function<void()> enter, exit, rightClick;
    bool Over() const { return over; }

private:
    void OnDisabled() override { Leave(); }
    void Enter(PointerEvent&);
    void Exit(PointerEvent&) { Leave(); }
    void Leave();
    void Click(PointerEvent& event);

    bool over = false;
};
