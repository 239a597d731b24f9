#pragma once
#include "engine/text/FontFace.h"

namespace engine {

class TextureArray;

/// The fields of all glyphs that were asked for, in the layers of one texture, so that all texts are drawn
/// together. Workers make them; until then a glyph has no layer. Main thread only.
class GlyphAtlas {
public:
    struct Entry {
        Vec2 low{0}, high{0}; ///< the corners of its picture in ems from the pen, with a margin for shadows
        Vec2 uvLow{0}, uvHigh{0};
        FontFace::Extent ink; ///< what the letter covers, in ems; zero when it is blank
        int layer = -1;       ///< −1 until it is made
    };
    /// The entry stays where it is. The first call for a glyph has it made.
    static const Entry& Find(const FontFace& face, uint32_t glyph);

    /// Makes waiting glyphs for about this long, at least a few. True when something was made.
    static bool Make(double milliseconds);
    static bool Waiting();

    static const std::shared_ptr<TextureArray>& Texture();
};

} // namespace engine
