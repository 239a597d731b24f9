#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <cstdint>
#include <span>
#include <vector>

class VaelRegions;

/// How maps show a section.
enum class SectionLook : uint8_t {
    Open,    ///< nobody has swept there
    Begun,   ///< partly cleaned
    Done,    ///< cleaned
    Station, ///< a station stands there
    Bare     ///< never had dust
};

// A picture of all sections of the moon, laid out as `VaelSurfaceUV::Atlas` says: their colours, and in alpha
// how far a place is from its section's border, 1 for 0.37 of the section's width. Pure; any thread may
// paint.
namespace section_picture {

using Texel = glm::u8vec4;

inline constexpr int Tile = 1024, Width = 3 * Tile, Height = 2 * Tile;

Texel ColourOf(SectionLook look);

/// All of it, row by row from the bottom.
std::vector<Texel> PaintAll(const VaelRegions& regions, std::span<const SectionLook> looks);

/// A piece of the picture that holds one section.
struct Patch {
    int x = 0, y = 0, width = 0, height = 0;
    std::vector<Texel> texels;
};
/// Several, because a section may also be in the margins of neighbouring cube faces.
std::vector<Patch> PaintOne(const VaelRegions& regions, std::span<const SectionLook> looks, int region);

} // namespace section_picture
