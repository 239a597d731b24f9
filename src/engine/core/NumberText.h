#pragma once
#include "engine/core/Culture.h"
#include <concepts>
#include <cstdint>
#include <optional>
#include <stdexcept>

namespace engine {

class Decimal;

/// A pattern or placeholder that makes no sense. Translated texts may hold some.
class FormatError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Any number as its decimal digits, on its way to a text.
class Number {
public:
    template <std::integral T>
    Number(T value) : Number(value < 0, value < 0 ? -uint64_t(value) : uint64_t(value)) {}
    Number(float value);
    Number(double value);
    Number(const Decimal& value);

    /// As described at NumberText.
    std::string ToText(std::string_view pattern, const Culture& culture) const;

private:
    Number(bool negative, uint64_t magnitude);
    template <class T> void ParseFloat(T value);
    void Parse(std::string_view text);
    void Round(int kept);
    std::string Lay(int wholeDigits, int leastPlaces, int mostPlaces, bool grouped,
                    const Culture& culture) const;

    // The value is 0.digits × 10^point.
    char digits[32];
    int count = 0, point = 0;
    bool negative = false, whole = false;
    int trusted = sizeof digits;     // digits beyond are noise of the arithmetic
    const char* notFinite = nullptr; // the whole text, for infinities and what isn't a number
};

/// A number for players. Patterns: "0" is a digit, "#" one that is left out where it isn't needed, "," groups
/// thousands ("0.##", "#,0.00"); "N1" is the same as "#,0.0"; "D5" gives a whole number at least five digits;
/// an empty one writes all digits there are. Halves are rounded away from zero. Anything else throws
/// FormatError.
inline std::string NumberText(const Number& value, std::string_view pattern = "",
                              const Culture& culture = InvariantCulture) {
    return value.ToText(pattern, culture);
}

/// The number that a text is, with an optional sign and exponent and white space around it.
std::optional<double> ParseNumber(std::string_view text);
std::optional<int> ParseInt(std::string_view text);

} // namespace engine
