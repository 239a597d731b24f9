#pragma once
#include "Game.h"
#include <vector>

/// The music of the film at the end. It is computed, so that it follows the pictures exactly.
struct EndingScore {
    static constexpr int Rate = 44100; ///< samples per second
    static constexpr float Seconds = 25.8f;

    /// Returns samples from −1 to 1, left and right in turn; the same every time. Takes a while, so call it
    /// from a worker.
    static std::vector<float> Make();
};
