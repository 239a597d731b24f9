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
    uint32_t character; ///< which character of the text it begins
    float advance;
    Vec2 offset;
};

/// One face of a font file: which characters it has, how wide they are and how they look. Lengths are in ems,
/// as a share of the font size; y goes up from the baseline. Never changes, so that workers may use it too.
class FontFace {
public:
    /// None when the file is missing or no font. `extraWeight` fattens every stroke by that many ems.
    static std::shared_ptr<const FontFace> Load(const std::string& file, int index = 0,
                                                float extraWeight = 0);
    ~FontFace();
    FontFace(const FontFace&) = delete;

    uint32_t Number() const { return number; } ///< names the face among all
    float Ascender() const { return ascender; }
    float Descender() const { return descender; } ///< below 0
    float LineHeight() const { return lineHeight; }
    float CapHeight() const { return capHeight; }
    float ExtraWeight() const { return extraWeight; }

    /// 0 when the face lacks the character.
    uint32_t GlyphOf(char32_t character) const;
    /// Places the glyphs of a piece of text, with kerning and without ligatures, behind those in `into`.
    void Shape(std::u32string_view text, std::vector<ShapedGlyph>& into) const;

    /// The glyph's closed outlines as straight pieces, exact to 1/2700 em.
    using Outline = std::vector<std::vector<Vec2>>;
    Outline OutlineOf(uint32_t glyph) const;
    /// What the glyph covers, low and high corner; both zero for a blank.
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
