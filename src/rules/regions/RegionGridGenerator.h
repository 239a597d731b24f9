#pragma once
#include "rules/regions/VaelRegionGrid.h"
#include <string>

// Makes the centres of the region tables, once, offline: cells of nearly equal size and shape, with the same
// numbers and neighbours as on the plain subdivided icosahedron, whose cells differ by a third.
namespace VaelRegionGrid {

/// A subdivided icosahedron that knows where in its first twenty triangles each vertex lies.
struct Topology {
    std::vector<Vec3> midpoint; ///< the vertices as plain subdivision places them
    std::vector<std::array<int, 3>> triangles;
    std::vector<int> face;      ///< the first triangle that holds the vertex, in `Ico`
    std::vector<double> wa, wb; ///< the weights of its first and second corner; the third has the rest of 1
};

Topology Build(int level);

/// Places the vertices so that equal parts of a triangle become equal areas, then evens out the cells step by
/// step: `lloyd` draws each centre to the middle of its cell, `flow` away from cells that are too small. Each
/// is a share of the whole way.
std::vector<Vec3> Generate(const Topology& topology, int iterations, float lloyd, float flow);

/// How equal the hexagons of a grid are, in one line. For levels above 0.
std::string Stats(std::span<const Vec3> centres, std::span<const std::array<int, 3>> triangles, float radius);

/// The area of a triangle of unit vectors on the sphere of radius 1.
double SphericalArea(DVec3 a, DVec3 b, DVec3 c);

} // namespace VaelRegionGrid
