#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <cstdint>
#include <span>
#include <vector>

class VaelRegions;

/// How maps show a section.
enum class SectionLook : uint8_t {
    Open,    ///< nothing has been cleaned there yet
    Begun,   ///< partly cleaned
    Done,    ///< cleaned
    Station, ///< a station stands there
    Bare     ///< never had dust
};

// A picture of all sections of the moon, laid out as `VaelSurfaceUV::Atlas` says. It holds their colours, and
// in alpha how far a texel is from its section's border: 0 at the border, 1 from 0.37 of the section's width
// inwards. Any thread may paint it.
namespace section_picture {

using Texel = glm::u8vec4;

inline constexpr int Tile = 1024, Width = 3 * Tile, Height = 2 * Tile;

Texel ColourOf(SectionLook look);

/// Paints the whole picture. Its rows come from the bottom up.
std::vector<Texel> PaintAll(const VaelRegions& regions, std::span<const SectionLook> looks);

/// A piece of the picture that holds one section.
struct Patch {
    int x = 0, y = 0, width = 0, height = 0;
    std::vector<Texel> texels;
};
/// Paints one section anew. Near the edge of a cube face, a section is in the tiles of several faces, and has
/// a patch in each.
std::vector<Patch> PaintOne(const VaelRegions& regions, std::span<const SectionLook> looks, int region);

} // namespace section_picture
