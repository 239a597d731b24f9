#pragma once
#include "Game.h"
#include <vector>

/// The music of the film at the end, made note by note: it follows the pictures to the tenth of a second.
struct EndingScore {
    static constexpr int Rate = 44100;
    static constexpr float Seconds = 25.8f;

    /// Left and right take turns, from −1 to 1; the same each time. Keeps a core busy for a moment: for
    /// workers.
    static std::vector<float> Make();
};
