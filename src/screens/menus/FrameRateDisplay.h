#pragma once
#include "Game.h"
#include "engine/ui/Text.h"

/// Shows the frames per second in the upper right corner, for players who want to know. On the player's
/// object.
class FrameRateDisplay final : public Component {
    COMPONENT(FrameRateDisplay);

public:
    void Update();

private:
    Ref<Text> text;
    uint64_t countedFrom = 0; ///< a frame's number
    double nextCount = 0;
};
