#pragma once
#include <algorithm>

/// Tells behind a curtain when frames run evenly again. On a slow graphics card all of them are long.
class CalmFrames {
public:
    /// False when there was a hitch.
    bool Add(float seconds) {
        constexpr float Hitch = 0.05f, Slowest = 0.25f; // seconds; a longer frame is never a card's usual one
        constexpr float Follow = 0.1f;                  // the share of a difference
        mean += (std::min(seconds, Slowest) - mean) * Follow;
        longest = std::max(longest, seconds);
        bool calm = longest < std::max(Hitch, 2 * mean);
        inARow = calm ? inARow + 1 : 0;
        if (!calm) longest = 0;
        return calm;
    }
    int InARow() const { return inARow; }

private:
    float mean = 0;    ///< of the last frames
    float longest = 0; ///< of those in a row
    int inARow = 0;
};
