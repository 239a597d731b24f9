#pragma once
#include "engine/maths/Vector.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct hb_font_t;

namespace engine {

/// A glyph placed by `FontFace::Shape`. Lengths are in ems.
struct ShapedGlyph {
    uint32_t glyph;
    uint32_t character; ///< the index of the character that it shows
    float advance;
    Vec2 offset;
};

/// One face of a font file: which characters it has, how wide they are and how they look. Lengths are in ems,
/// as a share of the font size; y goes up from the baseline. Never changes, so that workers may use it too.
class FontFace {
public:
    /// Returns null if the file is missing or isn't a font. `extraWeight` is how much thicker every stroke
    /// gets, in ems.
    static std::shared_ptr<const FontFace> Load(const std::string& file, int index = 0,
                                                float extraWeight = 0);
    ~FontFace();
    FontFace(const FontFace&) = delete;

    uint32_t Number() const { return number; } ///< identifies the face among all
    float Ascender() const { return ascender; }
    float Descender() const { return descender; } ///< below 0
    float LineHeight() const { return lineHeight; }
    float CapHeight() const { return capHeight; }
    float ExtraWeight() const { return extraWeight; }

    /// Returns 0 if the face lacks the character.
    uint32_t GlyphOf(char32_t character) const;
    /// Appends the glyphs of a piece of text to `into`, with kerning and without ligatures.
    void Shape(std::u32string_view text, std::vector<ShapedGlyph>& into) const;

    /// The glyph's closed outlines as straight pieces, exact to 1/2700 em.
    using Outline = std::vector<std::vector<Vec2>>;
    Outline OutlineOf(uint32_t glyph) const;
    /// The lower left and upper right corner of what a glyph covers; both are zero if it is blank.
    struct Extent {
        Vec2 low{0}, high{0};
    };
    Extent ExtentOf(uint32_t glyph) const;

private:
    FontFace() = default;
    hb_font_t* font = nullptr;
    uint32_t number = 0;
    float ascender = 0, descender = 0, lineHeight = 0, capHeight = 0, extraWeight = 0;
};

} // namespace engine
