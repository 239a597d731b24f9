#pragma once
#include "Game.h"

#include <cstdint>
#include <vector>

/// Texels along an edge of the sheet
constexpr int EyeSheetSize = 1024;
/// Paints the sixteen pairs of eyes that a visor can show, white on transparent: four in a row, the first row
/// on top. At the eyes' edges alpha is 0.5, and changes softly over a few texels.
std::vector<uint8_t> PaintEyeSheet();
