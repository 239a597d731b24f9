#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <cstdint>
#include <span>
#include <vector>

/// Triangulates a detailed chunk as the camera needs it: the farther away a part is, the fewer triangles it
/// gets, without gaps between the parts. The chunk's border keeps every vertex.
class GroundTriangles {
public:
    /// A chunk has `coarse` blocks along an edge, and each block has `multiplier` cells along its own.
    GroundTriangles(int coarse, int multiplier);

    /// Returns the triangles of a grid of vertices; the next call overwrites them. From a distance of n ×
    /// `scale` metres on, a block's triangles may be n cells wide, except on nearby hilltops.
    const std::vector<uint32_t>& BuildGround(std::span<const Vec3> vertices, Vec3 eye, float scale);

private:
    int BlockStep(std::span<const Vec3> vertices, int column, int row, Vec3 eye, float scale) const;
    /// The most by which a block's ground rises above triangles that are `step` cells wide, in metres, at the
    /// middles of their edges. 0 for odd steps, as there is no vertex in those places.
    float Bulge(std::span<const Vec3> vertices, int column, int row, int step) const;
    /// Adds the triangles of one square that is `size` cells wide. The last four parameters are the steps
    /// along its edges.
    void GroundCell(int column, int row, int size, int bottom, int right, int top, int left);
    void Add(IVec2 a, IVec2 b, IVec2 c);

    int coarse, multiplier;
    std::vector<int> groundSteps;      ///< how many cells wide a block's triangles may be
    std::vector<int> groundBlockSteps; ///< the width chosen for each block, row by row
    std::vector<IVec2> groundRing;
    std::vector<uint32_t> groundTriangles;
};
