#pragma once
#include "Game.h"

#include <memory>

namespace engine {
struct Clip;
}

/// The clips that move an astronaut, and the speeds and moments for which they were made.
struct AstronautMotions {
    using ClipPtr = std::shared_ptr<const Clip>;
    ClipPtr idle, walk, jump;
    ClipPtr sweep, kneel, climb; ///< null: the idle clip is played instead

    float walkStrideSpeed = 3.62f; ///< walking speed in m/s at which the clip plays at normal speed
    float idlePlaybackSpeed = 1;
    float climbRiseSpeed = 0.76f; ///< metres up the ladder in one second of the clip
    float jumpTakeoffTime = 1;    ///< seconds into the jump at which the feet leave the ground
    float jumpTouchdownTime = 3.267f;
    float jumpLandingSpeed = 2.5f; ///< how many times faster than recorded a landing plays
};
