#pragma once
#include <algorithm>

/// Detects, behind the loading screen, when frames run evenly again. On a slow graphics card, all of them are
/// long.
class CalmFrames {
public:
    /// Adds a frame; false if it was a hitch.
    bool Add(float seconds) {
        constexpr float Hitch = 0.05f, Slowest = 0.25f; // seconds; a longer frame is a hitch on any card
        constexpr float Follow = 0.1f;                  // share of the difference by which the mean follows
        mean += (std::min(seconds, Slowest) - mean) * Follow;
        longest = std::max(longest, seconds);
        bool calm = longest < std::max(Hitch, 2 * mean);
        inARow = calm ? inARow + 1 : 0;
        if (!calm) longest = 0;
        return calm;
    }
    int InARow() const { return inARow; }

private:
    float mean = 0;    ///< of the latest frames
    float longest = 0; ///< the longest in the current series
    int inARow = 0;
};
