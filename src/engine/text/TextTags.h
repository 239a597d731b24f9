#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

struct TextStyle;

/// A character of a text, and how the tags before it change it.
struct Letter {
    char32_t code = 0;
    float size = 1; ///< a share of the style's size, or canvas units if `sizeInUnits`
    bool sizeInUnits = false;
    float spaceBefore = 0; ///< in ems
    bool bold = false, italic = false;
    bool coloured = false;
    uint32_t colour = 0xffffffff; ///< red in the lowest byte, alpha in the highest
};

/// Splits a text into its letters, without the tags. Unknown tags stay in the text.
std::vector<Letter> ReadTags(std::string_view text, const TextStyle& style);

} // namespace engine
