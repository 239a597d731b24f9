#include "engine/core/NumberText.h"
#include "engine/core/Decimal.h"
#include "engine/core/Unicode.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace engine {

Number::Number(bool negative, uint64_t magnitude) : negative(negative), whole(true) {
    char text[24];
    Parse({text, std::to_chars(text, std::end(text), magnitude).ptr});
}

Number::Number(float value) { ParseFloat(value); }
Number::Number(double value) : trusted(15) { ParseFloat(value); }
Number::Number(const Decimal& value) { Parse(value.ToText()); }

template <class T> void Number::ParseFloat(T value) {
    if (!std::isfinite(value)) {
        notFinite = std::isnan(value) ? "NaN" : value < 0 ? "-∞" : "∞";
        return;
    }
    char text[32];
    Parse({text, std::to_chars(text, std::end(text), value, std::chars_format::scientific).ptr});
}

/// Reads what to_chars and Decimal write: a minus, digits with a point, an exponent.
void Number::Parse(std::string_view text) {
    bool afterPoint = false;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '-') {
            negative = true;
        } else if (text[i] == '.') {
            afterPoint = true;
        } else if (text[i] == 'e') {
            int exponent = 0;
            size_t sign = text[i + 1] == '+';
            std::from_chars(text.data() + i + 1 + sign, text.data() + text.size(), exponent);
            point += exponent;
            break;
        } else if (count == 0 && text[i] == '0') {
            if (afterPoint) point--;
        } else {
            digits[count++] = text[i];
            if (!afterPoint) point++;
        }
    }
}

/// Rounds to this many digits, counted from the first one that isn't 0. Halves are rounded away from zero.
void Number::Round(int kept) {
    if (kept >= count) return;
    bool up = kept >= 0 && digits[kept] >= '5';
    count = std::max(kept, 0);
    if (!up) return;
    while (count > 0 && digits[count - 1] == '9') count--;
    if (count > 0) {
        digits[count - 1]++;
    } else {
        digits[count++] = '1';
        point++;
    }
}

std::string Number::Lay(int wholeDigits, int leastPlaces, int mostPlaces, bool grouped,
                        const Culture& culture) const {
    Number rounded = *this;
    rounded.Round(trusted);
    if (mostPlaces >= 0) rounded.Round(rounded.point + mostPlaces);
    while (rounded.count > 0 && rounded.digits[rounded.count - 1] == '0') rounded.count--;
    auto digit = [&](int i) { return i >= 0 && i < rounded.count ? rounded.digits[i] : '0'; };

    std::string text = negative && rounded.count > 0 ? "-" : "";
    for (int left = std::max(wholeDigits, rounded.count > 0 ? rounded.point : 0); left > 0; left--) {
        text += digit(rounded.point - left);
        if (grouped && left > 1 && left % 3 == 1) text += culture.groupSeparator;
    }
    int places = rounded.count > 0 ? std::max(leastPlaces, rounded.count - rounded.point) : leastPlaces;
    if (places > 0) text += culture.point;
    for (int i = 0; i < places; i++) text += digit(rounded.point + i);
    return text;
}

std::string Number::ToText(std::string_view pattern, const Culture& culture) const {
    if (notFinite) return notFinite;
    if (pattern.empty()) return Lay(1, 0, -1, false, culture);

    if (pattern[0] == 'N' || pattern[0] == 'D') {
        std::optional<int> size = ParseInt(pattern.substr(1));
        if (!size || *size < 0 || *size > 99 || (pattern[0] == 'D' && !whole))
            throw FormatError("Number pattern");
        return pattern[0] == 'N' ? Lay(1, *size, *size, true, culture) : Lay(*size, 0, 0, false, culture);
    }

    int wholeDigits = 0, places = 0, leastPlaces = 0;
    bool afterPoint = false, grouped = false;
    for (char c : pattern) {
        if (c == '.' && !afterPoint) {
            afterPoint = true;
        } else if (c == ',' && !afterPoint) {
            grouped = true;
        } else if (c == '0' || c == '#') {
            places += afterPoint;
            if (afterPoint && c == '0') leastPlaces = places;
            if (!afterPoint && (c == '0' || wholeDigits > 0)) wholeDigits++;
        } else {
            throw FormatError("Number pattern");
        }
    }
    return Lay(wholeDigits, leastPlaces, places, grouped, culture);
}

namespace {
template <class T> std::optional<T> ParseAs(std::string_view text) {
    text = Trim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}
} // namespace

std::optional<double> ParseNumber(std::string_view text) {
    std::optional<double> value = ParseAs<double>(text);
    return value && std::isfinite(*value) ? value : std::nullopt;
}
std::optional<int> ParseInt(std::string_view text) { return ParseAs<int>(text); }

} // namespace engine
