#pragma once
#include "engine/maths/Bounds.h"
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// The vertices and triangles of a shape, as plain values that workers make and read. `Mesh` draws them,
/// colliders are baked from them. A triangle (a, b, c) shows on the side of Cross(b − a, c − a). An optional
/// list is empty or as long as `positions`.
struct MeshData {
    /// The triangles that wear one material: a range of `indices`.
    struct Part {
        uint32_t first = 0, count = 0;
    };

    std::vector<Vec3> positions;
    std::vector<Vec3> normals;
    std::vector<Vec4> tangents; ///< w is the side of the third axis: Cross(normal, tangent) · w
    std::vector<Vec4> colours;  ///< linear
    std::vector<Vec2> uvs;
    std::vector<Vec2> uvs2;
    std::vector<Vec4> extra; ///< whatever else a shader needs of a vertex
    std::vector<uint32_t> indices;
    std::vector<Part> parts; ///< empty: one part of all triangles
    /// Up to four bones a vertex and their weights, which add up to 1.
    std::vector<glm::u16vec4> bones;
    std::vector<Vec4> weights;

    /// With more than one level of detail, `parts` holds all parts of the finest, then those of the next. A
    /// mesh is shown at level bias + slope · log2(t), rounded down, where t grows with the distance in radii:
    /// see `AddLevels`. Where the slope is 0, only the finest is ever shown. The other level then lies within
    /// it: where the processor draws, that one throws the shadow and hides what stands behind.
    int levels = 1;
    float levelBias = 0, levelSlope = 1;

    /// Another form of the shape that can be blended in: where some of its vertices move to.
    struct Shape {
        std::string name;
        std::vector<uint32_t> vertices;
        std::vector<Vec3> moves, normalMoves;
    };
    std::vector<Shape> shapes;

    Bounds Box() const {
        Bounds box;
        for (Vec3 p : positions) box.Add(p);
        return box;
    }
};

} // namespace engine
