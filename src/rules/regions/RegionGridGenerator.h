#pragma once
#include "rules/regions/VaelRegionGrid.h"
#include <string>

// Makes the centres of the region tables, for the program `region-tables`. Their cells are nearly equal in
// size and shape, while the largest hexagons of a plain subdivided icosahedron have 30 % more area than the
// smallest. Ids and neighbours are the same as there.
namespace VaelRegionGrid {

/// A subdivided icosahedron, with the place of each vertex in one of the original twenty triangles.
struct Topology {
    std::vector<Vec3> midpoint; ///< the vertices as plain subdivision places them
    std::vector<std::array<int, 3>> triangles;
    std::vector<int> face; ///< index in `Ico` of the first triangle that contains the vertex
    /// Weights of that triangle's first and second corner. Those of all three add up to 1.
    std::vector<double> wa, wb;
};

Topology Build(int level);

/// Spreads the vertices over the twenty triangles evenly by area, then evens out the cells in a number of
/// steps. Each step moves a centre towards the middle of its cell, by the share `lloyd`, and away from
/// smaller neighbours, with the strength `flow`.
std::vector<Vec3> Generate(const Topology& topology, int iterations, float lloyd, float flow);

/// Describes in one line how equal the hexagons of a grid are. Level 0 has none, so it needs a higher level.
std::string Stats(std::span<const Vec3> centres, std::span<const std::array<int, 3>> triangles, float radius);

/// The area of a triangle of unit vectors on the sphere of radius 1.
double SphericalArea(DVec3 a, DVec3 b, DVec3 c);

} // namespace VaelRegionGrid
