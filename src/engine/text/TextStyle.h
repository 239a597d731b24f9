#pragma once
#include <cstdint>
#include <memory>

namespace engine {

class Font;

enum class AlignX : uint8_t { Left, Centre, Right };
enum class AlignY : uint8_t {
    Top,
    Middle, ///< the lines' boxes
    Bottom,
    Baseline, ///< the first baseline on the middle
    Midline,  ///< lines of letters like `CapLine`, so that rows and changing figures keep their baseline;
              ///< signs alone as drawn
    CapLine   ///< half the height of a capital, from the first baseline to the last
};

enum class Overflow : uint8_t {
    Show,
    Ellipsis ///< cuts what doesn't fit the box, also in height when the text wraps
};

/// Everything that decides where the letters of a text stand. Sizes are in canvas units, spacings in
/// hundredths of an em.
struct TextStyle {
    std::shared_ptr<const Font> font;
    float size = 36;
    bool bold = false; ///< fattens the face; for fonts without a bold face of their own
    bool italic = false;
    float characterSpacing = 0;
    float lineSpacing = 0;
    AlignX alignX = AlignX::Left;
    AlignY alignY = AlignY::Top;
    bool wrap = true;
    Overflow overflow = Overflow::Show;
    /// The largest size between these two that fits the box takes the place of `size`. Off while `largest` is
    /// 0.
    float smallest = 0, largest = 0;
    /// Letters that come out smaller grow up to this size, as far as their rows have room. A single row may
    /// become higher than its box.
    float least = 0;
    /// Understands <b>, <i>, <color=#RRGGBB>, <alpha=#AA>, <size=50%> or <size=16>, <space=.1em>, and their
    /// closings. Off for names and lines that players typed.
    bool tags = true;

    bool operator==(const TextStyle&) const = default;
};

} // namespace engine
