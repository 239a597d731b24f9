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
        float size;  ///< canvas units an em
        bool bold = false, italic = false;
        bool coloured = false; ///< a tag's colour takes the place of the text's; its alpha multiplies always
        uint32_t colour = 0xffffffff; ///< RGBA bytes from the lowest
    };
    /// A character as a caret or a figure that aligns with it needs it.
    struct Character {
        char32_t code;
        Vec2 origin; ///< on the baseline
        float advance;
        float top, bottom; ///< of what is drawn; both on the baseline for a blank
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
    float size = 0;   ///< the font size in use, after automatic sizing
    Vec2 extent{0};   ///< of all lines' boxes
    Rect ink;         ///< what is drawn
    bool cut = false; ///< it ended in an ellipsis
};

/// Sets a text into a box of this size.
TextLayout LayOutText(std::string_view text, const TextStyle& style, Vec2 box);

/// How much room a text needs; with a width to wrap at, if the style wraps. A style with automatic sizing is
/// measured at its largest size.
Vec2 MeasureText(std::string_view text, const TextStyle& style, float width = 1e9f);

/// The text with its tags made harmless, for names of players inside a text that has tags of its own.
std::string EscapeTags(std::string_view text);

/// A figure in a small template: "{0}" is the number rounded to whole, "{0:1}" has one decimal place; as "{0}
/// m".
std::string FillNumber(std::string_view pattern, double value);

} // namespace engine
