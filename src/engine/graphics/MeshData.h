#pragma once
#include "engine/maths/Bounds.h"
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// The vertices and triangles of a shape, as plain values that workers can make and read. A `Mesh` holds them
/// for drawing, and colliders are made from them. A triangle (a, b, c) is visible from the side of
/// Cross(b − a, c − a). All other lists with an entry for each vertex are either empty or as long as
/// `positions`.
struct MeshData {
    /// The triangles that share one material: a range of `indices`.
    struct Part {
        uint32_t first = 0, count = 0;
    };

    std::vector<Vec3> positions;
    std::vector<Vec3> normals;
    std::vector<Vec4> tangents; ///< w is 1 or -1: the third axis is Cross(normal, tangent) · w
    std::vector<Vec4> colours;  ///< linear
    std::vector<Vec2> uvs;
    std::vector<Vec2> uvs2;
    std::vector<Vec4> extra; ///< anything else that a shader needs for each vertex
    std::vector<uint32_t> indices;
    std::vector<Part> parts; ///< empty: one part of all triangles
    /// Each vertex has up to four bones. Their weights add up to 1.
    std::vector<glm::u16vec4> bones;
    std::vector<Vec4> weights;

    /// With more than one level of detail, `parts` holds all parts of the finest level, then those of the
    /// next. A mesh is shown at level bias + slope · log2(t), rounded down, where t grows with its distance:
    /// see `AddedBias` in `MeshTools.cpp`. With a slope of 0, only the finest level is ever shown, and the
    /// other one is a plain core inside it: with software rendering, the core casts the shadow and hides what
    /// is behind.
    int levels = 1;
    float levelBias = 0, levelSlope = 1;

    /// Another form of the shape that can be blended in: how far some of its vertices and their normals move.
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
