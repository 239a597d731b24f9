#pragma once
#include "engine/text/FontFace.h"

#include <cstdint>

namespace engine {

/// How far each point is from a glyph's edge, as a small picture: letters drawn from it stay sharp at every
/// size. 128 is on the edge, more is inside; the values reach 0 and 255 at `Reach` texels from it.
struct GlyphField {
    static constexpr float TexelsPerEm = 80;
    static constexpr int Reach = 8;

    int width = 0, height = 0;
    IVec2 low{0};                ///< the lower left corner, in texels from the pen's place on the baseline
    std::vector<uint8_t> texels; ///< row 0 at the bottom

    /// The place and size of a picture that has room for this glyph and the reach round it.
    static GlyphField Frame(const FontFace::Extent& ink);
    /// Makes the texels of such a frame. Safe on workers.
    void Draw(const FontFace& face, uint32_t glyph);
};

} // namespace engine
