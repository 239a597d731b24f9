#pragma once
#include "ui/frontend/FrontScreen.h"

/// Lists the game's main keys, and the pad's buttons by their names on the player's pad.
class KeyGuideScreen final : public FrontScreen {
    COMPONENT(KeyGuideScreen, FrontScreen);

protected:
    void Build() override;
};
