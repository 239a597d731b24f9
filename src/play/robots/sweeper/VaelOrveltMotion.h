#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <vector>

/// How the big sweeper's pads move while it sweeps: a loop of frames.
struct VaelOrveltMotion {
    float fps = 24;
    int padCount = 6;
    std::vector<Vec3> offsets; ///< frame by frame, for each pad: metres aside, degrees of turn, metres ahead
    std::vector<float> speed;  ///< of the whole sweeper in each frame, metres per second
    float coveredHalfWidth = 2.4f; ///< metres; not used

    int Frames() const { return int(speed.size()); }
    float Seconds() const { return float(Frames()) / std::max(fps, 1.0f); }
    /// A pad's offset at a time of the loop, smooth between the frames.
    Vec3 Pad(int pad, float seconds) const;
    float Speed(float seconds) const;

private:
    float FrameAt(float seconds) const;
};
