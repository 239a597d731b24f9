#pragma once
#include "engine/maths/Vector.h"

#include <cstdint>

namespace engine {

/// The layout of `Lamp` in `include/lighting.glsl`.
struct LampData {
    Vec4 position, direction, colour, cone, shadow;
};

/// The lamps that may light a thing, where the processor draws; the layout of `LampSet` in
/// `include/lighting.glsl`.
struct LampSet {
    static constexpr size_t Most = 12;
    struct {
        Vec4 position, direction, colour; ///< w: 1 / range², scale and offset of the cosine
    } lamps[Most + 1]{};                  ///< ended by zeros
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
    Vec4 shift{0};
    Vec4 room[4]{};
};

} // namespace engine
