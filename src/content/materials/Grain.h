#pragma once
#include "Game.h"

#include <cstdint>
#include <vector>

/// The fine structure of surfaces, as a tile that repeats without a seam. Each texel holds the slope of the surface in
/// two directions, its tone, and how early it wears off.
enum class Grain { Paint, Plastic, Metal, Rubber, Cloth, Stone, Hair };

/// The texels, four bytes each, in rows of this many.
constexpr int GrainSize = 512;
std::vector<uint8_t> MakeGrain(Grain kind);
