#pragma once
#include "Game.h"
#include "engine/ui/Text.h"

/// How many frames a second the game draws, in the upper right corner, for players who want to know. On the
/// player's object.
class FrameRateDisplay final : public Component {
    COMPONENT(FrameRateDisplay);

public:
    void Update();

private:
    Ref<Text> text;
    uint64_t countedFrom = 0; ///< frame
    double nextCount = 0;
};
