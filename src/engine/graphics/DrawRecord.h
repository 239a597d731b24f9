#pragma once
#include "engine/graphics/DrawOptions.h"
#include "engine/maths/Vector.h"

#include <cstdint>

namespace engine {

/// One copy of something as the shaders read it (`include/frame.glsl`): its place relative to the eye, and
/// what is its own.
struct DrawRecord {
    Vec4 x, y, z; ///< rows of the matrix
    uint32_t values = 0;
    uint32_t lightMask = 1;
    uint32_t colour = ~0u;
    uint32_t more = 0;

    // Of `more`: the first bone + 1, and what else there is to know.
    static constexpr uint32_t Bones = 0xffffff, Shadowless = 1u << 24, Line = 1u << 25;
    static constexpr int RoomSides = 26; ///< the first of their six bits

    static uint32_t Flags(const DrawOptions& options) {
        return (options.receiveShadows ? 0 : Shadowless) | uint32_t(options.roomSides) << RoomSides;
    }

    void Place(const Mat4& matrix) {
        Mat4 rows = glm::transpose(matrix);
        x = rows[0];
        y = rows[1];
        z = rows[2];
    }
};

} // namespace engine
