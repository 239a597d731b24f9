#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Gives under the finger: a control grows a little below the pointer and shrinks while it is pressed. It
/// owns its element's scale.
class VaelWorkshopPress final : public Component {
    COMPONENT(VaelWorkshopPress);

public:
    void Update();

private:
    void OnDisabled() override;

    float scale = 1;
};
