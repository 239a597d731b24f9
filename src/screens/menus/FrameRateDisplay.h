#pragma once
#include "Game.h"
#include "engine/ui/Text.h"

/// Shows the frames per second in the upper right corner, if this is on in the settings. On the player's
/// object.
class FrameRateDisplay final : public Component {
    COMPONENT(FrameRateDisplay);

public:
    void Update();

private:
    Ref<Text> text;
    uint64_t countedFrom = 0; ///< number of the frame after which frames are counted
    double nextCount = 0;
};
