#pragma once
#include "engine/maths/Vector.h"

#include <cstdint>

namespace engine {

/// The layout of `Lamp` in `include/lighting.glsl`.
struct LampData {
    Vec4 position, direction, colour, cone, shadow;
};

/// The lamps that may light a thing with software rendering. It has the layout of `LampSet` in
/// `include/frame.glsl`.
struct LampSet {
    static constexpr size_t Most = 12, RoundInRoom = 11, SpotsInRoom = 3;
    struct Lamp {
        Vec4 position; ///< w: 1 / range²
        Vec4 shares;   ///< shares of the two colours; scale and offset of a spot's cosine
        Vec4 direction;
    };
    /// Two colours, from which those of all lamps are mixed. The first one's w is how bright the room is; the
    /// second one's is the index of the first lamp that pixels read.
    Vec4 colours[2]{};
    /// The lamps that shine in all directions, then the spots, then zeros. In rooms, there may also be zeros
    /// before the lamps, so that the spots begin at `RoundInRoom`.
    Lamp lamps[RoundInRoom + SpotsInRoom + 1]{};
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
    glm::uvec3 clusters{0};
    uint32_t sunCount = 0;
    Vec4 clusterDepths;
    Mat4 toLampShadow[4];
    Vec4 lampShadow;
    LampData lamp; ///< `LampClusters::worn`, usually the player's own; only with software rendering
    Mat4 toBefore;
    Vec4 shift{0};
    Vec4 room[4]{};
    Vec4 lead{0};
    Vec4 groundAxes[3]{}, groundSuns[2]{};
};

} // namespace engine
