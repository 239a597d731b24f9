#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <cstdint>
#include <span>
#include <vector>

/// Triangulates a detailed chunk for an eye: fewer triangles the farther its parts are, without gaps between
/// them. The chunk's border keeps every vertex. Keeps its lists between calls.
class GroundTriangles {
public:
    /// `coarse` blocks along an edge, each of `multiplier` cells.
    GroundTriangles(int coarse, int multiplier);

    /// The triangles of a grid of vertices. A block takes twice the step from 2 × `scale` metres on, and so
    /// on, but not on hilltops near by.
    const std::vector<uint32_t>& BuildGround(std::span<const Vec3> vertices, Vec3 eye, float scale);

private:
    int BlockStep(std::span<const Vec3> vertices, int column, int row, Vec3 eye, float scale) const;
    /// How many metres of a block's ground stick out of squares of `step` cells.
    float Bulge(std::span<const Vec3> vertices, int column, int row, int step) const;
    /// The triangles of one square of `size` cells, whose edges are cut into steps of their own.
    void GroundCell(int column, int row, int size, int bottom, int right, int top, int left);
    void Add(IVec2 a, IVec2 b, IVec2 c);

    int coarse, multiplier;
    std::vector<int> groundSteps;      ///< the steps that blocks may take
    std::vector<int> groundBlockSteps; ///< the chosen ones, row by row
    std::vector<IVec2> groundRing;
    std::vector<uint32_t> groundTriangles;
};
