#pragma once
#include "engine/maths/Vector.h"

#include <cstdint>

namespace engine {

/// The layout of `Lamp` in `include/lighting.glsl`.
struct LampData {
    Vec4 position, direction, colour, cone, shadow;
};

/// The layout of `View` in `include/frame.glsl`.
struct ViewData {
    struct Sun {
        Vec4 direction, colour;
    };
    Mat4 toClip, toView;
    Vec4 eye, size, time, forward, up;
    Vec4 ambient[3];
    Sun suns[4];
    Mat4 toShadow[5];
    Vec4 shadowLifts[5];
    Vec4 shadow;
    glm::uvec4 clusters{0};
    Vec4 clusterDepths;
    Mat4 toLampShadow[4];
    Vec4 lampShadow;
    LampData lamp; ///< that the player wears
    Mat4 toBefore;
};

} // namespace engine
