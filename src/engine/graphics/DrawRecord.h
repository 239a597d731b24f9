#pragma once
#include "engine/graphics/DrawOptions.h"
#include "engine/maths/Vector.h"

#include <cstdint>

namespace engine {

/// What shaders read about each copy of a thing: its place relative to the eye, and values of its own.
/// `include/frame.glsl` has the same layout.
struct DrawRecord {
    Vec4 x, y, z; ///< rows of the matrix
    uint32_t values = 0;
    uint32_t lightMask = 1;
    uint32_t colour = ~0u;
    uint32_t more = 0;

    // The lowest bits of `more` hold the first bone + 1, or 0 without bones. The next two say that the thing
    // receives no shadows, and that it is a line.
    static constexpr uint32_t Bones = 0xffffff, Shadowless = 1u << 24, Line = 1u << 25;
    static constexpr int RoomSides = 26; ///< the first of six bits: see `DrawOptions::roomSides`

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
