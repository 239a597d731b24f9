#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <vector>

/// The vertices of a chunk's ground as a worker prepares them: a square grid, row by row, at the top of the
/// untouched dust, relative to the world's centre. The colours carry crater weight, rim weight, dust amount
/// and dust depth in metres.
struct ChunkMeshData {
    std::vector<Vec3> vertices, normals;
    std::vector<Vec4> colours;
    std::vector<Vec2> atlas; ///< where the vertices are in pictures of the whole moon: see `VaelSurfaceUV`

    /// A vertex with a share of its dust taken away, 0 to 1.
    Vec3 Lowered(size_t vertex, float cleaned) const {
        return vertices[vertex] - normals[vertex] * (colours[vertex].a * cleaned);
    }
};
