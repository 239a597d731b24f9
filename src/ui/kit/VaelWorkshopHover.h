#pragma once
#include "Game.h"
#include "engine/ui/ElementEvents.h"

/// Calls a screen's functions when the player points at an element or selects it with keys or gamepad, when
/// that ends, and on a right click.
class VaelWorkshopHover final : public Component {
    COMPONENT(VaelWorkshopHover);

public:
    VaelWorkshopHover();

    std::function<void()> enter, exit, rightClick;
    bool Over() const { return pointer || selected; }

private:
    void OnDisabled() override { Point(false, false); }
    void Enter(PointerEvent&) { Point(true, selected); }
    void Leave(PointerEvent&) { Point(false, selected); }
    void Press(PointerEvent&);
    void Click(PointerEvent& event);
    void Point(bool byPointer, bool bySelection);

    bool pointer = false, selected = false;
    double pressedAt = 0; ///< in unscaled seconds
};
