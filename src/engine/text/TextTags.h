#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

struct TextStyle;

/// A character of a text without its tags, and what the tags before it say.
struct Letter {
    char32_t code = 0;
    float size = 1;           ///< a share of the style's size …
    bool sizeInUnits = false; ///< … or canvas units
    float spaceBefore = 0;    ///< in ems
    bool bold = false, italic = false;
    bool coloured = false;
    uint32_t colour = 0xffffffff; ///< RGBA bytes from the lowest
};

/// Splits a text into its letters. What isn't a known tag stays as it is.
std::vector<Letter> ReadTags(std::string_view text, const TextStyle& style);

} // namespace engine
