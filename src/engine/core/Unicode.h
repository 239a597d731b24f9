#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// Texts are UTF-8. Most limits on their length count UTF-16 units: one for most characters, two for those
// above U+FFFF, such as emoji. Bytes that aren't UTF-8 read as U+FFFD.

/// Removes the first character from the text, and returns it. The text must not be empty.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

/// The length in UTF-16 units, for comparison with a limit.
size_t Utf16Length(std::string_view text);
/// The longest beginning of the text that has at most this many UTF-16 units, without cutting a character.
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
/// Removes white space at both ends.
std::string_view Trim(std::string_view text);

} // namespace engine
