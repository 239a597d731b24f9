#pragma once
#include "engine/text/FontFace.h"

#include <cstdint>

namespace engine {

/// A small picture that stores how far each texel is from a glyph's edge: letters drawn from it stay sharp at
/// every size. 128 is the edge, and higher values are inside. Beyond `Reach` texels from the edge, the value
/// no longer changes.
struct GlyphField {
    static constexpr float TexelsPerEm = 80;
    static constexpr int Reach = 8;

    int width = 0, height = 0;
    IVec2 low{0};                ///< the lower left corner, in texels from the pen's place on the baseline
    std::vector<uint8_t> texels; ///< row 0 at the bottom

    /// Returns a field without texels, whose place and size suit this glyph with a margin of `Reach` texels.
    static GlyphField Frame(const FontFace::Extent& ink);
    /// Computes the texels of a field that `Frame` has made. Workers may call it.
    void Draw(const FontFace& face, uint32_t glyph);
};

} // namespace engine
