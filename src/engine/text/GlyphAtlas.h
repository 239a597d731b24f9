#pragma once
#include "engine/text/FontFace.h"

namespace engine {

class TextureArray;

/// Keeps the pictures of glyphs (see `GlyphField`) in the layers of one texture, so that all texts are drawn
/// together. Glyphs are queued at first, and have no layer until `Make` has drawn them. Main thread only.
class GlyphAtlas {
public:
    struct Entry {
        Vec2 low{0}, high{0}; ///< the corners of its picture in ems from the pen, with a margin for shadows
        Vec2 uvLow{0}, uvHigh{0};
        FontFace::Extent ink; ///< what the letter covers, in ems; zero when it is blank
        int layer = -1;       ///< −1 until it is made
    };
    /// Returns the glyph's entry, whose address never changes. The first call for a glyph queues it, unless
    /// it is blank.
    static const Entry& Find(const FontFace& face, uint32_t glyph);

    /// Draws queued glyphs for about this long, but at least a few. Returns whether there were any.
    static bool Make(double milliseconds);
    static bool Waiting();

    static const std::shared_ptr<TextureArray>& Texture();
};

} // namespace engine
