#pragma once
#include "engine/core/Culture.h"
#include <concepts>
#include <cstdint>
#include <optional>
#include <stdexcept>

namespace engine {

class Decimal;

/// Thrown for an invalid number pattern or placeholder. Translators may make such mistakes.
class FormatError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// A number of any type, held as decimal digits to be written as text.
class Number {
public:
    template <std::integral T>
    Number(T value) : Number(value < 0, value < 0 ? -uint64_t(value) : uint64_t(value)) {}
    Number(float value);
    Number(double value);
    Number(const Decimal& value);

    /// Writes the number with a pattern, see `NumberText`.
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
    int trusted = sizeof digits;     // how many digits are exact; further ones may be rounding errors
    const char* notFinite = nullptr; // the text of an infinity or NaN; null for other numbers
};

/// Writes a number for players. In the pattern, "0" stands for a digit, "#" for a digit that is left out if
/// it isn't needed, and "," groups thousands: "0.##", "#,0.00". "N1" is short for "#,0.0"; "D5" writes a
/// whole number with at least five digits. An empty pattern writes all digits, but at most 15 of a `double`.
/// Halves are rounded away from zero. Any other pattern throws FormatError.
inline std::string NumberText(const Number& value, std::string_view pattern = "",
                              const Culture& culture = InvariantCulture) {
    return value.ToText(pattern, culture);
}

/// Reads a number with an optional sign, and white space around it. `ParseNumber` also takes decimals and an
/// exponent. Both return nothing for any other text.
std::optional<double> ParseNumber(std::string_view text);
std::optional<int> ParseInt(std::string_view text);

} // namespace engine
