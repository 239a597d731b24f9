#include "engine/text/TextTags.h"
#include "engine/maths/Colour.h"
#include "engine/text/TextStyle.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <unicode/utf8.h>

namespace engine {
namespace {

// A tag that isn't closed yet, and the style to which its closing tag returns.
struct Open {
    std::string_view name;
    Letter before;
};

struct Length {
    float value;
    std::string_view unit;
};
std::optional<Length> ReadLength(std::string_view text) {
    float value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || !std::isfinite(value)) return std::nullopt;
    return Length{value, text.substr(size_t(end - text.data()))};
}

// Applies a tag to `now`. Returns false if it isn't a valid tag.
bool Apply(std::string_view name, std::string_view value, float styleSize, Letter& now) {
    if (name == "b" && value.empty()) return now.bold = true;
    if (name == "i" && value.empty()) return now.italic = true;
    if (name == "color") {
        auto colour = Colour::Parse(value);
        if (!colour) return false;
        now.colour = ColourBytes(*colour);
        return now.coloured = true;
    }
    if (name == "alpha" && value.size() == 3 && value[0] == '#') {
        unsigned alpha = 0;
        auto [end, error] = std::from_chars(value.data() + 1, value.data() + 3, alpha, 16);
        if (error != std::errc() || end != value.data() + 3) return false;
        now.colour = (now.colour & 0xffffff) | alpha << 24;
        return true;
    }
    auto length = ReadLength(value);
    if (!length) return false;
    if (name == "size") {
        if (length->unit == "%") {
            now.size = length->value / 100;
            now.sizeInUnits = false;
        } else if (length->unit == "em") {
            now.size = length->value;
            now.sizeInUnits = false;
        } else if (length->unit.empty()) {
            now.size = length->value;
            now.sizeInUnits = true;
        } else {
            return false;
        }
        return now.size > 0;
    }
    if (name == "space") {
        float size = now.sizeInUnits ? now.size : now.size * styleSize;
        if (length->unit == "em")
            now.spaceBefore += length->value;
        else if (length->unit.empty())
            now.spaceBefore += length->value / size;
        else
            return false;
        return true;
    }
    return false;
}

// Undoes the last opening tag of this name. Tags opened since then stay in force, but `</color>` also undoes
// a later `<alpha>`, and `</alpha>` a later `<color>`. Returns false if it isn't a known tag.
bool Close(std::string_view name, Letter& now, std::vector<Open>& open) {
    static constexpr std::string_view Known[] = {"b", "i", "size", "color", "alpha", "space"};
    if (std::find(std::begin(Known), std::end(Known), name) == std::end(Known)) return false;
    for (size_t i = open.size(); i-- > 0;) {
        if (open[i].name != name) continue;
        const Letter& before = open[i].before;
        if (name == "b") {
            now.bold = before.bold;
        } else if (name == "i") {
            now.italic = before.italic;
        } else if (name == "size") {
            now.size = before.size;
            now.sizeInUnits = before.sizeInUnits;
        } else {
            now.colour = before.colour;
            now.coloured = before.coloured;
        }
        open.erase(open.begin() + std::ptrdiff_t(i));
        break;
    }
    return true;
}

// Reads the tag at the start of the text. Returns its length, or 0 if there is none.
size_t ReadTag(std::string_view text, float styleSize, Letter& now, std::vector<Open>& open) {
    size_t end = text.substr(0, 64).find('>');
    if (end == text.npos || end < 2) return 0;
    std::string_view tag = text.substr(1, end - 1);
    if (tag[0] == '/') {
        return Close(tag.substr(1), now, open) ? end + 1 : 0;
    }
    size_t equals = std::min(tag.find('='), tag.size());
    std::string_view name = tag.substr(0, equals), value = tag.substr(std::min(equals + 1, tag.size()));
    Letter before = now;
    if (!Apply(name, value, styleSize, now)) {
        now = before;
        return 0;
    }
    if (name != "space") open.push_back({name, before});
    return end + 1;
}

} // namespace

std::vector<Letter> ReadTags(std::string_view text, const TextStyle& style) {
    std::vector<Letter> letters;
    letters.reserve(text.size());
    std::vector<Open> open;
    Letter now;
    now.bold = style.bold;
    now.italic = style.italic;
    for (int32_t at = 0, size = int32_t(text.size()); at < size;) {
        if (style.tags && text[size_t(at)] == '<') {
            if (size_t length = ReadTag(text.substr(size_t(at)), style.size, now, open)) {
                at += int32_t(length);
                continue;
            }
        }
        UChar32 code;
        U8_NEXT_OR_FFFD(text.data(), at, size, code);
        if (code == '\r') continue;
        now.code = char32_t(code);
        letters.push_back(now);
        now.spaceBefore = 0;
    }
    if (now.spaceBefore != 0) { // a `<space>` at the very end also takes up room
        now.code = U'\u200b';
        letters.push_back(now);
    }
    return letters;
}

} // namespace engine
