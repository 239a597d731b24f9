#pragma once
#include <algorithm>

/// Detects, behind the loading screen, when frames have become even. On a slow graphics card all frames are
/// long, so the longest is compared with their mean.
class CalmFrames {
public:
    /// Adds a frame. Returns false if it ends the series of even frames.
    bool Add(float seconds) {
        // Seconds. While the longest frame of a series is below `Hitch`, the series is even. Frames longer
        // than `Slowest` count as `Slowest` in the mean.
        constexpr float Hitch = 0.05f, Slowest = 0.25f;
        constexpr float Follow = 0.1f; // share of the way that the mean moves towards each new frame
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
