#include "engine/text/LineBreaks.h"

#include <string>
#include <unicode/ubrk.h>

namespace engine {

std::vector<bool> FindLineBreaks(std::u32string_view text) {
    std::u16string units;
    std::vector<size_t> letterOf; // for each UTF-16 unit, the index of its character
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] >= 0x10000) {
            units += char16_t(0xd7c0 + (text[i] >> 10));
            letterOf.push_back(i);
        }
        units += text[i] >= 0x10000 ? char16_t(0xdc00 + (text[i] & 0x3ff)) : char16_t(text[i]);
        letterOf.push_back(i);
    }
    std::vector<bool> breaks(text.size());
    UErrorCode error = U_ZERO_ERROR;
    thread_local UBreakIterator* iterator = ubrk_open(UBRK_LINE, "en", nullptr, 0, &error);
    if (!iterator) return breaks;
    ubrk_setText(iterator, units.data(), int32_t(units.size()), &error);
    for (int32_t at = ubrk_next(iterator); at != UBRK_DONE && size_t(at) < units.size();
         at = ubrk_next(iterator)) {
        breaks[letterOf[size_t(at)]] = true;
    }
    return breaks;
}

} // namespace engine
