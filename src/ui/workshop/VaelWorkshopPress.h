#pragma once
#include "Game.h"
#include "engine/ui/Selectable.h"

/// Makes a control grow a little under the pointer and shrink while it is pressed. Nothing else may set the
/// element's scale.
class VaelWorkshopPress final : public Component {
    COMPONENT(VaelWorkshopPress);

public:
    VaelWorkshopPress();

    /// Shown while the control is selected, unless the pointer was over it when it was selected. May be null.
    Ref<Graphic> focus;
    void Update();

private:
    void OnDisabled() override;

    Ref<ElementEvents> events;
    float scale = 1;
};
