#pragma once
#include "ui/frontend/FrontScreen.h"

/// All keys and pad buttons of the game, named as on the player's device.
class KeyGuideScreen final : public FrontScreen {
    COMPONENT(KeyGuideScreen, FrontScreen);

protected:
    void Build() override;
};
