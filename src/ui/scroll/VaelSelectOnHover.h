#pragma once
#include "Game.h"
#include "engine/ui/ElementEvents.h"

/// Selects a control for keys and gamepad when the mouse moves onto it. Without this, the control under the
/// mouse and the selected one could both be highlighted.
class VaelSelectOnHover final : public Component {
    COMPONENT(VaelSelectOnHover);

public:
    VaelSelectOnHover();

private:
    void Enter(PointerEvent&);
};
