#pragma once
#include "Game.h"

#include "engine/maths/Colour.h"
#include <cstdint>
#include <vector>

/// The fine structure of surfaces, as a tile that repeats without a seam. Each texel holds the slope of the
/// surface in two directions, its tone, and how early it wears off.
enum class Grain { Paint, Plastic, Metal, Rubber, Cloth, Stone, Hair };

/// The texels, four bytes each, in rows of this many.
constexpr int GrainSize = 512;
std::vector<uint8_t> MakeGrain(Grain kind);
/// A tile of loose soil in display colours; `coarseness` is how many grains fit side by side on it.
std::vector<uint8_t> MakeSoil(Colour light, Colour dark, int coarseness);
