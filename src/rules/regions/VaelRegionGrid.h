#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <array>
#include <cstdint>
#include <span>
#include <vector>

/// The basis of the regions: a subdivided icosahedron, whose vertices give the regions their ids, and the
/// region tables, which hold more evenly spaced centres for the same ids.
namespace VaelRegionGrid {

inline constexpr int MaximumLevel = 7;
inline constexpr double HexagonArea = 0.649519; ///< area if the width from corner to corner is 1

/// The icosahedron's twenty triangles.
inline constexpr std::array<std::array<int, 3>, 20> Ico{
    {{0, 11, 5},  {0, 5, 1},  {0, 1, 7},  {0, 7, 10}, {0, 10, 11}, {1, 5, 9}, {5, 11, 4},
     {11, 10, 2}, {10, 7, 6}, {7, 1, 8},  {3, 9, 4},  {3, 4, 2},   {3, 2, 6}, {3, 6, 8},
     {3, 8, 9},   {4, 9, 5},  {2, 4, 11}, {6, 2, 10}, {8, 6, 7},   {9, 8, 1}}};

/// An icosahedron whose triangles have been cut in four, `level` times over. The order of its vertices and
/// triangles must never change, since it decides the regions' ids and the order of their neighbours.
struct Subdivision {
    std::vector<Vec3> vertices;
    std::vector<std::array<int, 3>> triangles;

    explicit Subdivision(int level = 0);

    /// Cuts each triangle k into 4k (at its first corner), 4k + 1, 4k + 2 and 4k + 3 (the middle one).
    void Refine();
};

/// The number of regions on a level.
constexpr int CountFor(int level) { return 10 * (1 << 2 * level) + 2; }

/// The centres of a level, from its table among the assets. A missing or damaged table throws `InvalidData`:
/// saves would be misread on a moon with other borders.
std::vector<Vec3> Load(int level);

std::vector<Vec3> Read(std::span<const uint8_t> table, int level);
/// `iterations` is kept in the table for information.
std::vector<uint8_t> Write(std::span<const Vec3> centres, int level, int iterations);

} // namespace VaelRegionGrid
