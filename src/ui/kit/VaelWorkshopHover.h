#pragma once
#include "Game.h"
#include "engine/ui/ElementEvents.h"

/// Tells a screen when one of its elements is pointed at, by the pointer or by the selection of keys and pad.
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
    double pressedAt = 0; ///< unscaled time
};
