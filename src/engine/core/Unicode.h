#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// Texts are UTF-8. Lengths that are saved, sent or limited count UTF-16 units: one for most characters, two
// for those above U+FFFF, such as emoji. Bytes that aren't UTF-8 read as U+FFFD.

/// The first character; moves the text past it. The text isn't empty.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

/// The length that limits and records mean.
size_t Utf16Length(std::string_view text);
/// The longest start of the text with at most this many UTF-16 units and whole characters.
std::string_view CutUtf16(std::string_view text, size_t units);
/// Calls `use` with each UTF-16 unit in order.
template <class F> void ForEachUtf16(std::string_view text, F use) {
    while (!text.empty()) {
        char32_t character = TakeCharacter(text);
        if (character < 0x10000) {
            use(uint16_t(character));
        } else {
            use(uint16_t(0xd7c0 + (character >> 10)));
            use(uint16_t(0xdc00 + (character & 0x3ff)));
        }
    }
}

/// The same text with all that isn't UTF-8 replaced by U+FFFD.
std::string RepairUtf8(std::string text);

/// True for an empty text and one of nothing but white space.
bool IsBlank(std::string_view text);
/// Without white space at both ends.
std::string_view Trim(std::string_view text);

} // namespace engine
