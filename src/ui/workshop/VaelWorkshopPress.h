#pragma once
#include "Game.h"
#include "engine/ui/Selectable.h"

/// Makes a control grow a little under the pointer and shrink while it is pressed. It controls the element's
/// scale.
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
