#pragma once
#include "engine/maths/Bounds.h"
#include "engine/text/TextStyle.h"

#include <string>
#include <string_view>
#include <vector>

namespace engine {

class FontFace;

/// A text set into a box. Positions are in canvas units from the box's top left corner, y up: what lies in
/// the box has negative y.
struct TextLayout {
    struct Glyph {
        const FontFace* face;
        uint32_t glyph;
        Vec2 origin; ///< on the baseline
        float size;  ///< canvas units per em
        bool bold = false, italic = false;
        /// Whether `colour` replaces the text's colour. The alpha of `colour` multiplies the text's alpha in
        /// any case.
        bool coloured = false;
        uint32_t colour = 0xffffffff; ///< red in the lowest byte, alpha in the highest
    };
    /// Where a character stands, so that a caret or another element can be aligned with it.
    struct Character {
        char32_t code;
        Vec2 origin; ///< on the baseline
        float advance;
        float top, bottom; ///< of what is drawn; `top` is never below the baseline, `bottom` never above it
        int line;
    };
    struct Line {
        float baseline, left, width;
        float top, bottom; ///< of the line's box
        int firstCharacter, characterCount;
    };
    std::vector<Glyph> glyphs;
    std::vector<Character> characters;
    std::vector<Line> lines;
    float size = 0;   ///< the font size that was used, after automatic sizing
    Vec2 extent{0};   ///< the size of all lines' boxes together
    Rect ink;         ///< the area that is drawn
    bool cut = false; ///< whether something was replaced by an ellipsis
};

/// Sets a text into a box of this size.
TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 box);

/// Returns how much room a text needs. If the style wraps, lines end at `width`. A style with automatic
/// sizing is measured at its largest size. No text is measured at less than the style's `least` size.
Vec2 MeasureText(std::string_view text, const TextStyle& style, float width = 1e9f);

/// Makes tags in a text ineffective, so that players' names can stand in texts that have tags of their own.
std::string EscapeTags(std::string_view text);

/// Puts a number into a text such as "{0} m": "{0}" rounds it to a whole number, "{0:1}" to one decimal
/// place.
std::string FillNumber(std::string_view pattern, double value);

} // namespace engine
