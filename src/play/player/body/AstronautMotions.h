#pragma once
#include "Game.h"

#include <memory>

namespace engine {
struct Clip;
}

/// An astronaut's movements, and the moments and speeds that they were made for.
struct AstronautMotions {
    using ClipPtr = std::shared_ptr<const Clip>;
    ClipPtr idle, walk, jump;
    ClipPtr sweep, kneel, climb; ///< none: the astronaut stands idle instead

    float walkStrideSpeed = 3.62f; ///< m/s at which the feet don't slide
    float idlePlaybackSpeed = 1;
    float climbRiseSpeed = 0.76f; ///< metres climbed a second
    float jumpTakeoffTime = 1;    ///< seconds into the jump at which the feet leave the ground
    float jumpTouchdownTime = 3.267f;
    float jumpLandingSpeed = 2.5f; ///< how many times faster than recorded a landing plays
};
