#pragma once
#include "Game.h"
#include "engine/ui/Selectable.h"

/// Gives under the finger: a control grows a little below the pointer and shrinks while it is pressed. It
/// owns its element's scale.
class VaelWorkshopPress final : public Component {
    COMPONENT(VaelWorkshopPress);

public:
    VaelWorkshopPress();

    Ref<Graphic> focus; ///< shown while keys or pad have selected the control; may be none
    void Update();

private:
    void OnDisabled() override;

    Ref<ElementEvents> events;
    float scale = 1;
};
