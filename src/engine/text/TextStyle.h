#pragma once
#include <cstdint>
#include <memory>

namespace engine {

class Font;

enum class AlignX : uint8_t { Left, Centre, Right };
enum class AlignY : uint8_t {
    Top,
    Middle, ///< centres the boxes of all lines
    Bottom,
    Baseline, ///< puts the first baseline in the middle
    /// Like `CapLine`, so that changing numbers keep their baseline. Text without letters and digits is
    /// centred by the area that is drawn.
    Midline,
    CapLine ///< centres what lies between the tops of the first line's capitals and the last baseline
};

enum class Overflow : uint8_t {
    Show,
    Ellipsis ///< cuts text that is too wide for the box, or too high if it wraps, and ends it with "…"
};

/// Everything that decides where the letters of a text stand. Sizes are in canvas units, spacings in
/// hundredths of an em.
struct TextStyle {
    std::shared_ptr<const Font> font;
    float size = 36;
    bool bold = false; ///< makes the strokes thicker, for fonts that have no bold face
    bool italic = false;
    float characterSpacing = 0;
    float lineSpacing = 0;
    AlignX alignX = AlignX::Left;
    AlignY alignY = AlignY::Top;
    bool wrap = true;
    Overflow overflow = Overflow::Show;
    /// If `largest` isn't 0, it replaces `size`: the text gets the largest size from `smallest` to `largest`
    /// that fits the box.
    float smallest = 0, largest = 0;
    /// If the text would be smaller than this, it grows towards this size as far as there is room. A single
    /// row may become higher than its box.
    float least = 0;
    /// Whether these tags work: <b>, <i>, <color=#RRGGBB>, <alpha=#AA>, <size=50%> or <size=16>,
    /// <space=.1em>, and their closing tags. Switch them off for text that players type.
    bool tags = true;

    bool operator==(const TextStyle&) const = default;
};

} // namespace engine
