#pragma once
#include "Game.h"
#include "engine/ui/ElementEvents.h"

/// Makes the selection of keys and pad follow the mouse, so that a screen never highlights two controls.
class VaelSelectOnHover final : public Component {
    COMPONENT(VaelSelectOnHover);

public:
    VaelSelectOnHover();

private:
    void Enter(PointerEvent&);
};
