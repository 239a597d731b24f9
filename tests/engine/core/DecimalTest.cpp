#include "engine/core/Decimal.h"
#include "engine/core/InvalidData.h"

#include <gtest/gtest.h>
#include <openssl/bn.h>
#include <random>

using namespace engine;

namespace {

/// Whole numbers of any size, to check the decimals against.
class Exact {
public:
    Exact(uint64_t value = 0) { BN_set_word(number, value); }
    explicit Exact(const Decimal& digits) {
        auto parts = digits.ToParts();
        for (uint32_t part : {parts.high, parts.middle, parts.low}) {
            BN_lshift(number, number, 32);
            BN_add_word(number, part);
        }
        BN_set_negative(number, parts.flags >> 31);
    }
    Exact(const Exact& other) { BN_copy(number, other.number); }
    Exact& operator=(const Exact& other) {
        BN_copy(number, other.number);
        return *this;
    }
    ~Exact() { BN_free(number); }
    static Exact TenTo(int power) {
        Exact result(1);
        while (power-- > 0) BN_mul_word(result.number, 10);
        return result;
    }
    friend Exact operator+(const Exact& a, const Exact& b) { return Make(BN_add, a, b); }
    friend Exact operator-(const Exact& a, const Exact& b) { return Make(BN_sub, a, b); }
    friend Exact operator*(const Exact& a, const Exact& b) {
        Exact result;
        BN_mul(result.number, a.number, b.number, Context());
        return result;
    }
    Exact Abs() const {
        Exact result = *this;
        BN_set_negative(result.number, 0);
        return result;
    }
    friend auto operator<=>(const Exact& a, const Exact& b) { return BN_cmp(a.number, b.number) <=> 0; }
    friend bool operator==(const Exact& a, const Exact& b) { return BN_cmp(a.number, b.number) == 0; }

private:
    static BN_CTX* Context() {
        static BN_CTX* context = BN_CTX_new();
        return context;
    }
    static Exact Make(int (*operation)(BIGNUM*, const BIGNUM*, const BIGNUM*), const Exact& a,
                      const Exact& b) {
        Exact result;
        operation(result.number, a.number, b.number);
        return result;
    }
    BIGNUM* number = BN_new();
};

int Places(const Decimal& value) { return int(value.ToParts().flags >> 16 & 0xff); }

/// Expects the result of `operation` to be numerator / denominator: exact if enough decimal places fit,
/// otherwise with as many as fit, rounded to the nearest, halves to even; or an overflow, if not even the
/// whole number fits.
template <class F> void ExpectNearest(F operation, Exact numerator, Exact denominator) {
    if (denominator < Exact(0)) {
        numerator = Exact(0) - numerator;
        denominator = denominator.Abs();
    }
    // Twice the smallest number that overflows: 2^96 − ½ would be rounded up to 2^96.
    Exact beyond = Exact::TenTo(0);
    for (int i = 0; i < 97; i++) beyond = beyond + beyond;
    beyond = beyond - Exact(1);
    auto tooLarge = [&](int places) {
        return numerator.Abs() * Exact::TenTo(places) * Exact(2) >= beyond * denominator;
    };

    Decimal result;
    try {
        result = operation();
    } catch (const std::overflow_error&) {
        EXPECT_TRUE(tooLarge(0));
        return;
    }
    int places = Places(result);
    Exact error = (Exact(result) * denominator - numerator * Exact::TenTo(places)).Abs() * Exact(2);
    EXPECT_LE(error, denominator) << result.ToText();
    if (error == denominator) EXPECT_EQ(result.ToParts().low % 2, 0u) << result.ToText();
    if (error != Exact(0)) EXPECT_TRUE(places == 28 || tooLarge(places + 1)) << result.ToText();
}

class RandomDecimals {
public:
    /// Returns a decimal with random digits and a random number of decimal places. Often the digits are among
    /// the largest that fit, or there are only a few.
    Decimal Next() {
        unsigned __int128 digits = (unsigned __int128)(bits() & 0xffffffff) << 64 | bits();
        digits >>= bits() % 97;
        if (bits() % 4 == 0) digits = ((unsigned __int128)(1) << 96) - 1 - bits() % 3;
        if (bits() % 4 == 0) digits = bits() % 1000 * 5;
        uint32_t flags = uint32_t(bits() % 29) << 16 | (digits != 0 ? uint32_t(bits() % 2) << 31 : 0);
        return Decimal(
            Decimal::Parts{uint32_t(digits), uint32_t(digits >> 32), uint32_t(digits >> 64), flags});
    }

private:
    std::mt19937_64 bits{20};
};

} // namespace

TEST(Decimal, AgreesWithExactArithmetic) {
    auto check = [](const Decimal& a, const Decimal& b) {
        SCOPED_TRACE(a.ToText() + " and " + b.ToText());
        Exact x = Exact(a) * Exact::TenTo(Places(b)), y = Exact(b) * Exact::TenTo(Places(a));
        Exact unit = Exact::TenTo(Places(a) + Places(b));
        ExpectNearest([&] { return a + b; }, x + y, unit);
        ExpectNearest([&] { return a - b; }, x - y, unit);
        ExpectNearest([&] { return a * b; }, Exact(a) * Exact(b), unit);
        if (b != 0) ExpectNearest([&] { return a / b; }, x, y);
        EXPECT_EQ(a <=> b, x <=> y);
        EXPECT_EQ(Decimal(a.ToText()), a);
    };
    // With one more decimal place, the first quotient would exceed 96 bits only after rounding, the second
    // one even before.
    check(Decimal("71305346262837903834189555302"), 9);
    check(Decimal("71305346262837903834189555303"), 9);
    RandomDecimals random;
    for (int i = 0; i < 5000 && !testing::Test::HasFailure(); i++) check(random.Next(), random.Next());
}

TEST(Decimal, ConvertsAsPeopleExpect) {
    EXPECT_EQ(Decimal(0.1f).ToText(), "0.1");
    EXPECT_EQ(Decimal(1.0f / 3).ToText(), "0.3333333");
    EXPECT_EQ(Decimal(-16777216.0f).ToText(), "-16777220");
    EXPECT_EQ(Decimal(0.1 + 0.2).ToText(), "0.3");
    EXPECT_EQ(Decimal(7e28).ToText(), "70000000000000000000000000000");
    EXPECT_EQ(Decimal(4e-29).ToText(), "0.0000000000000000000000000000");
    EXPECT_EQ(Decimal(INT64_MIN).ToText(), "-9223372036854775808");
    EXPECT_EQ(Decimal("-12345.678").ToDouble(), -12345.678);
    for (double value : {8e28, -1e300, double(INFINITY), double(NAN)})
        EXPECT_THROW(Decimal{value}, std::overflow_error);
    for (const char* text : {"", "-", ".", "1,5", "1.2.3", "1e5", " 1", "79228162514264337593543950336"}) {
        EXPECT_THROW(Decimal{text}, InvalidData) << text;
    }
}

TEST(Decimal, RoundsToPlaces) {
    struct Case {
        const char *value, *floor, *even, *away;
    };
    for (auto [value, floor, even, away] : {Case{"2.345", "2.34", "2.34", "2.35"},
                                            {"-2.345", "-2.35", "-2.34", "-2.35"},
                                            {"0.1251", "0.12", "0.13", "0.13"},
                                            {"-0.001", "-0.01", "0.00", "0.00"},
                                            {"7.5", "7.5", "7.5", "7.5"}}) {
        EXPECT_EQ(Decimal(value).Floor(2).ToText(), floor);
        EXPECT_EQ(Decimal(value).RoundHalfEven(2).ToText(), even);
        EXPECT_EQ(Decimal(value).RoundHalfAway(2).ToText(), away);
    }
}
