#pragma once
#include <compare>
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

/// An exact number in base ten: 96 bits, a sign and 0 to 28 decimal places. Players' money is kept in it. A
/// result whose places don't fit is rounded, halves to even; one that is too large throws
/// std::overflow_error.
class Decimal {
public:
    /// How the number is stored and sent, in this order. Bits 16 to 23 of the flags hold the number of
    /// decimal places, bit 31 the sign; all other bits are 0.
    struct Parts {
        uint32_t low, middle, high, flags;
    };

    constexpr Decimal() = default;
    template <std::integral T>
    constexpr Decimal(T value)
        : low(value < 0 ? -uint64_t(value) : uint64_t(value)), flags(value < 0 ? SignBit : 0) {}
    /// Keeps 7 significant digits, so that 0.1f becomes exactly 0.1.
    explicit Decimal(float value);
    /// Keeps 15 significant digits.
    explicit Decimal(double value);
    /// Reads digits with an optional minus and point, such as "12.50". Anything else throws InvalidData.
    explicit constexpr Decimal(std::string_view text);

    [[nodiscard]] static bool Valid(const Parts& parts) {
        return (parts.flags & ~(SignBit | 0xff0000)) == 0 && (parts.flags >> 16 & 0xff) <= MaximumPlaces;
    }
    explicit Decimal(const Parts& parts); ///< the parts must be `Valid`
    Parts ToParts() const { return {uint32_t(low), uint32_t(low >> 32), high, flags}; }

    double ToDouble() const;
    /// Writes all stored decimal places, with a point in every language: "12.50".
    std::string ToText() const;

    /// Rounds down to this many decimal places, also for negative numbers: −0.001 becomes −0.01 with two
    /// places.
    [[nodiscard]] Decimal Floor(int places = 0) const;
    [[nodiscard]] Decimal RoundHalfEven(int places = 0) const;
    [[nodiscard]] Decimal RoundHalfAway(int places = 0) const;

    constexpr Decimal operator-() const {
        Decimal result = *this;
        if (low != 0 || high != 0) result.flags ^= SignBit;
        return result;
    }
    friend Decimal operator+(const Decimal& a, const Decimal& b);
    friend Decimal operator-(const Decimal& a, const Decimal& b) { return a + -b; }
    friend Decimal operator*(const Decimal& a, const Decimal& b);
    friend Decimal operator/(const Decimal& a, const Decimal& b);
    Decimal& operator+=(const Decimal& other) { return *this = *this + other; }
    Decimal& operator-=(const Decimal& other) { return *this = *this - other; }
    Decimal& operator*=(const Decimal& other) { return *this = *this * other; }
    Decimal& operator/=(const Decimal& other) { return *this = *this / other; }

    friend std::weak_ordering operator<=>(const Decimal& a, const Decimal& b);
    friend bool operator==(const Decimal& a, const Decimal& b) { return (a <=> b) == 0; }

private:
    static constexpr uint32_t SignBit = 1u << 31;
    static constexpr int MaximumPlaces = 28;
    using Magnitude = unsigned __int128;

    constexpr Decimal(Magnitude magnitude, int places, bool negative)
        : low(uint64_t(magnitude)), high(uint32_t(magnitude >> 64)),
          flags(uint32_t(places) << 16 | (negative && magnitude != 0 ? SignBit : 0)) {}

    constexpr Magnitude Digits() const { return Magnitude(high) << 64 | low; }
    constexpr int Places() const { return int(flags >> 16 & 0xff); }
    constexpr bool Negative() const { return flags & SignBit; }

    [[noreturn]] static void ThrowBadText();
    template <class T> static Decimal FromFloat(T value, int significant);
    static Decimal Fit(struct WideInteger digits, int places, bool negative);
    template <class F> Decimal Cut(int places, F roundsUp) const;

    uint64_t low = 0;
    uint32_t high = 0;
    uint32_t flags = 0;
};

constexpr Decimal::Decimal(std::string_view text) {
    bool negative = text.starts_with('-'), point = false;
    Magnitude digits = 0;
    int places = 0;
    if (negative) text.remove_prefix(1);
    if (text.empty() || text == ".") ThrowBadText();
    for (char c : text) {
        if (c == '.' && !point) {
            point = true;
            continue;
        }
        digits = digits * 10 + Magnitude(c - '0');
        places += point;
        if (c < '0' || c > '9' || digits >> 96 != 0 || places > MaximumPlaces) ThrowBadText();
    }
    *this = Decimal(digits, places, negative);
}

} // namespace engine
