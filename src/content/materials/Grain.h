#pragma once
#include "Game.h"

#include "engine/maths/Colour.h"
#include <cstdint>
#include <vector>

/// The fine structure of surfaces, as a tile that repeats without a seam. Each texel holds the slope of the
/// surface in two directions, its tone, and how early it wears off.
enum class Grain { Paint, Plastic, Metal, Rubber, Cloth, Stone, Hair };

/// Texels along an edge of a tile
constexpr int GrainSize = 512;
/// Returns a tile's texels row by row, four bytes each.
std::vector<uint8_t> MakeGrain(Grain kind);
/// Returns a tile of loose soil, in sRGB. With a higher `coarseness`, more and smaller grains fit on the
/// tile.
std::vector<uint8_t> MakeSoil(Colour light, Colour dark, int coarseness);
