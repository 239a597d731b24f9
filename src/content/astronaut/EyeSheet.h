#pragma once
#include "Game.h"

#include <cstdint>
#include <vector>

/// The sixteen pairs of eyes that a visor can show, white on clear, four in a row and the first on top. Their
/// alpha rises softly over a few texels round 0.5, where the edge is.
constexpr int EyeSheetSize = 1024;
std::vector<uint8_t> PaintEyeSheet();
