#pragma once
#include "Game.h"
#include "engine/ui/ElementEvents.h"

/// Lets the selection of keys and pad follow the mouse, so that a screen never marks two controls.
class VaelSelectOnHover final : public Component {
    COMPONENT(VaelSelectOnHover);

public:
    VaelSelectOnHover();

private:
    void Enter(PointerEvent&);
};
