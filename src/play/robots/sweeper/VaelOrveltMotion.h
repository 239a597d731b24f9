#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <vector>

/// How the big sweeper's pads move while it sweeps: a loop of frames.
struct VaelOrveltMotion {
    float fps = 24;
    int padCount = 6;
    std::vector<Vec3> offsets;     ///< frame by frame, of each pad: aside, its turn in degrees, ahead
    std::vector<float> speed;      ///< of the whole machine in each frame, metres a second
    float coveredHalfWidth = 2.4f; ///< metres

    int Frames() const { return int(speed.size()); }
    float Seconds() const { return float(Frames()) / std::max(fps, 1.0f); }
    /// A pad's offset at a time of the loop, smooth between the frames.
    Vec3 Pad(int pad, float seconds) const;
    float Speed(float seconds) const;

private:
    float FrameAt(float seconds) const;
};
