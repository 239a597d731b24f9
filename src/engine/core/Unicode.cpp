#include "engine/core/Unicode.h"

#include <algorithm>
#include <unicode/uchar.h>
#include <unicode/utf8.h>

namespace engine {
namespace {

bool IsAscii(std::string_view text) {
    return std::all_of(text.begin(), text.end(), [](char c) { return uint8_t(c) < 128; });
}

} // namespace

char32_t TakeCharacter(std::string_view& text) {
    size_t length = 0;
    UChar32 character;
    U8_NEXT_OR_FFFD(text.data(), length, text.size(), character);
    text.remove_prefix(length);
    return char32_t(character);
}

void AppendCharacter(std::string& text, char32_t character) {
    char bytes[4];
    int length = 0;
    U8_APPEND_UNSAFE(bytes, length, character);
    text.append(bytes, size_t(length));
}

size_t Utf16Length(std::string_view text) {
    size_t units = 0;
    while (!text.empty()) units += TakeCharacter(text) < 0x10000 ? 1 : 2;
    return units;
}

std::string_view CutUtf16(std::string_view text, size_t units) {
    std::string_view rest = text;
    while (!rest.empty()) {
        std::string_view after = rest;
        size_t needed = TakeCharacter(after) < 0x10000 ? 1 : 2;
        if (needed > units) break;
        units -= needed;
        rest = after;
    }
    return text.substr(0, text.size() - rest.size());
}

std::string RepairUtf8(std::string text) {
    if (IsAscii(text)) return text;
    std::string repaired;
    repaired.reserve(text.size());
    for (std::string_view rest = text; !rest.empty();) AppendCharacter(repaired, TakeCharacter(rest));
    return repaired;
}

std::string_view Trim(std::string_view text) {
    while (!text.empty()) {
        std::string_view rest = text;
        if (!u_isUWhiteSpace(UChar32(TakeCharacter(rest)))) break;
        text = rest;
    }
    size_t kept = 0;
    for (std::string_view rest = text; !rest.empty();) {
        if (!u_isUWhiteSpace(UChar32(TakeCharacter(rest)))) kept = text.size() - rest.size();
    }
    return text.substr(0, kept);
}

bool IsBlank(std::string_view text) { return Trim(text).empty(); }

} // namespace engine
