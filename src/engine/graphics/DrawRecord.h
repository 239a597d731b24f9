#pragma once
#include "engine/maths/Vector.h"

#include <memory>
#include <vector>

namespace engine {

/// One copy of something as the shaders read it (`include/frame.glsl`): its place relative to the eye, and
/// what is its own.
struct DrawRecord {
    Vec4 x, y, z; ///< rows of the matrix
    uint32_t values = 0;
    uint32_t lightMask = 1;
    uint32_t colour = ~0u;
    uint32_t more = 0;

    static constexpr uint32_t Shadowless = 1u << 24, Line = 1u << 25;

    void Place(const Mat4& matrix) {
        Mat4 rows = glm::transpose(matrix);
        x = rows[0], y = rows[1], z = rows[2];
    }
};

/// Leaves new records as they are, for workers to fill in: megabytes each frame.
struct UnfilledRecords : std::allocator<DrawRecord> {
    template <class> struct rebind { using other = UnfilledRecords; };
    void construct(DrawRecord*) {}
    void construct(DrawRecord* at, const DrawRecord& record) { std::construct_at(at, record); }
};
using DrawRecords = std::vector<DrawRecord, UnfilledRecords>;

} // namespace engine
