#include "engine/core/Decimal.h"
#include "engine/core/InvalidData.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <stdexcept>
#include <tuple>

namespace engine {

using Magnitude = unsigned __int128;

namespace {

constexpr Magnitude Largest = (Magnitude(1) << 96) - 1;

constexpr auto PowersOfTen = [] {
    std::array<Magnitude, 29> powers{1};
    for (size_t i = 1; i < powers.size(); i++) powers[i] = powers[i - 1] * 10;
    return powers;
}();

[[noreturn]] void ThrowOverflow() { throw std::overflow_error("The number is too large."); }

} // namespace

/// An unsigned number of 192 bits: enough for a product of two `Decimal`s, and for their sum once both have
/// the same number of decimal places.
struct WideInteger {
    uint64_t low = 0, middle = 0, high = 0;

    /// Both factors must be below 2^96.
    static WideInteger Product(Magnitude a, Magnitude b) {
        uint64_t aLow = uint64_t(a), aHigh = uint64_t(a >> 64), bLow = uint64_t(b), bHigh = uint64_t(b >> 64);
        Magnitude bottom = Magnitude(aLow) * bLow;
        Magnitude cross = Magnitude(aLow) * bHigh + Magnitude(aHigh) * bLow + uint64_t(bottom >> 64);
        return {uint64_t(bottom), uint64_t(cross), uint64_t(cross >> 64) + aHigh * bHigh};
    }

    bool Exceeds96Bits() const { return high != 0 || middle >> 32 != 0; }
    Magnitude Low128() const { return Magnitude(middle) << 64 | low; }

    int DivideByTen() {
        Magnitude rest = high % 10;
        high /= 10;
        for (uint64_t* part : {&middle, &low}) {
            Magnitude value = rest << 64 | *part;
            *part = uint64_t(value / 10);
            rest = value % 10;
        }
        return int(rest);
    }

    auto operator<=>(const WideInteger& other) const {
        return std::tie(high, middle, low) <=> std::tie(other.high, other.middle, other.low);
    }
    friend WideInteger operator+(const WideInteger& a, const WideInteger& b) {
        Magnitude low = Magnitude(a.low) + b.low,
                  middle = Magnitude(a.middle) + b.middle + uint64_t(low >> 64);
        return {uint64_t(low), uint64_t(middle), a.high + b.high + uint64_t(middle >> 64)};
    }
    /// `a` must not be less than `b`.
    friend WideInteger operator-(const WideInteger& a, const WideInteger& b) {
        Magnitude low = Magnitude(a.low) - b.low, middle = Magnitude(a.middle) - b.middle - (a.low < b.low);
        return {uint64_t(low), uint64_t(middle), a.high - b.high - (middle >> 64 != 0)};
    }
};

/// Drops decimal places until the number fits. Rounds only once, by all the digits that were dropped.
Decimal Decimal::Fit(WideInteger digits, int places, bool negative) {
    int dropped = 0;
    bool more = false;
    auto roundsUp = [&] { return dropped > 5 || (dropped == 5 && (more || digits.low % 2 == 1)); };
    while (places > MaximumPlaces || digits.Exceeds96Bits() || (digits.Low128() == Largest && roundsUp())) {
        if (places == 0) ThrowOverflow();
        more |= dropped != 0;
        dropped = digits.DivideByTen();
        places--;
    }
    return Decimal(digits.Low128() + roundsUp(), places, negative);
}

void Decimal::ThrowBadText() { throw InvalidData("Decimal"); }

Decimal::Decimal(const Parts& parts)
    : Decimal(Magnitude(parts.high) << 64 | Magnitude(parts.middle) << 32 | parts.low,
              int(parts.flags >> 16 & 0xff), parts.flags & SignBit) {}

template <class T> Decimal Decimal::FromFloat(T value, int significant) {
    if (!std::isfinite(value)) ThrowOverflow();
    // `to_chars` writes d.ddde±xx, correctly rounded from the binary value.
    char text[40] = {};
    char* end =
        std::to_chars(text, std::end(text), std::abs(value), std::chars_format::scientific, significant - 1)
            .ptr;
    char* exponentMark = std::find(text, end, 'e');
    int exponent = std::atoi(exponentMark + 1);
    uint64_t digits = uint64_t(text[0] - '0');
    for (const char* c = text + 2; c < exponentMark; c++) digits = digits * 10 + uint64_t(*c - '0');
    if (digits == 0) return {};

    int places = significant - 1 - exponent;
    for (; places > 0 && digits % 10 == 0; places--) digits /= 10;
    if (places >= 0) return Fit({digits, 0, 0}, places, value < 0);
    if (places < -MaximumPlaces) ThrowOverflow();
    return Fit(WideInteger::Product(digits, PowersOfTen[size_t(-places)]), 0, value < 0);
}

Decimal::Decimal(float value) : Decimal(FromFloat(value, 7)) {}
Decimal::Decimal(double value) : Decimal(FromFloat(value, 15)) {}

std::string Decimal::ToText() const {
    std::string text;
    Magnitude rest = Digits();
    for (int i = 0; i <= Places() || rest != 0; i++) {
        if (i > 0 && i == Places()) text += '.';
        text += char('0' + int(rest % 10));
        rest /= 10;
    }
    if (Negative()) text += '-';
    std::reverse(text.begin(), text.end());
    return text;
}

double Decimal::ToDouble() const {
    double value = 0;
    std::string text = ToText();
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

/// Keeps this many decimal places, and rounds away from zero if `roundsUp` returns true. Its arguments are
/// the digits kept, the digits cut off, and what the latter are if the number is exactly half way.
template <class F> Decimal Decimal::Cut(int places, F roundsUp) const {
    if (places >= Places()) return *this;
    Magnitude step = PowersOfTen[size_t(Places() - places)], kept = Digits() / step;
    return Decimal(kept + roundsUp(kept, Digits() % step, step / 2), places, Negative());
}

Decimal Decimal::Floor(int places) const {
    return Cut(places, [&](Magnitude, Magnitude cut, Magnitude) { return Negative() && cut != 0; });
}
Decimal Decimal::RoundHalfEven(int places) const {
    return Cut(places, [](Magnitude kept, Magnitude cut, Magnitude half) {
        return cut > half || (cut == half && kept % 2 == 1);
    });
}
Decimal Decimal::RoundHalfAway(int places) const {
    return Cut(places, [](Magnitude, Magnitude cut, Magnitude half) { return cut >= half; });
}

Decimal operator+(const Decimal& a, const Decimal& b) {
    const Decimal &fine = a.Places() >= b.Places() ? a : b, &coarse = &fine == &a ? b : a;
    Magnitude step = PowersOfTen[size_t(fine.Places() - coarse.Places())];
    bool sameSign = a.Negative() == b.Negative();
    // A short cut for almost all money: with the same number of places, both numbers fit into 128 bits.
    if (fine.high == 0 && coarse.high == 0 && fine.low >> 63 == 0 && step >> 63 == 0) {
        Magnitude x = fine.low, y = coarse.low * step;
        Magnitude sum = sameSign ? x + y : x > y ? x - y : y - x;
        if (sum <= Largest)
            return Decimal(sum, fine.Places(), sameSign || x > y ? fine.Negative() : coarse.Negative());
    }
    WideInteger x = WideInteger::Product(fine.Digits(), 1), y = WideInteger::Product(coarse.Digits(), step);
    if (sameSign) return Decimal::Fit(x + y, fine.Places(), fine.Negative());
    return x > y ? Decimal::Fit(x - y, fine.Places(), fine.Negative())
                 : Decimal::Fit(y - x, fine.Places(), coarse.Negative());
}

Decimal operator*(const Decimal& a, const Decimal& b) {
    return Decimal::Fit(WideInteger::Product(a.Digits(), b.Digits()), a.Places() + b.Places(),
                        a.Negative() != b.Negative());
}

Decimal operator/(const Decimal& a, const Decimal& b) {
    Magnitude divisor = b.Digits();
    if (divisor == 0) throw std::overflow_error("Division by zero.");
    // Long division: adds decimal places until nothing remains or no further digit fits.
    Magnitude quotient = a.Digits() / divisor, rest = a.Digits() % divisor;
    int places = a.Places() - b.Places();
    while (places < 0 || (rest != 0 && places < Decimal::MaximumPlaces)) {
        Magnitude digit = rest * 10 / divisor;
        if (quotient > (Largest - digit) / 10) break;
        quotient = quotient * 10 + digit;
        rest = rest * 10 % divisor;
        places++;
    }
    if (places < 0) ThrowOverflow();
    bool roundsUp = rest * 2 > divisor || (rest * 2 == divisor && quotient % 2 == 1);
    // The largest number can't be rounded up. So this appends a 6, which makes `Fit` drop a place and round.
    if (roundsUp && quotient == Largest)
        return Decimal::Fit(WideInteger::Product(quotient, 10) + WideInteger{6, 0, 0}, places + 1,
                            a.Negative() != b.Negative());
    return Decimal(quotient + roundsUp, places, a.Negative() != b.Negative());
}

std::weak_ordering operator<=>(const Decimal& a, const Decimal& b) {
    if (a.Negative() != b.Negative())
        return a.Negative() ? std::weak_ordering::less : std::weak_ordering::greater;
    const Decimal &x = a.Negative() ? b : a, &y = a.Negative() ? a : b;
    if (x.Places() == y.Places()) return x.Digits() <=> y.Digits();
    auto step = [](int places) { return PowersOfTen[size_t(std::max(places, 0))]; };
    return WideInteger::Product(x.Digits(), step(y.Places() - x.Places())) <=>
           WideInteger::Product(y.Digits(), step(x.Places() - y.Places()));
}

} // namespace engine
