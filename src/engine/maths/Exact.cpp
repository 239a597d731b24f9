#include "engine/maths/Exact.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>

namespace engine::exact {
namespace {

constexpr double Pi = 3.141592653589793, HalfPi = Pi / 2;
constexpr double Ln2High = 0.693147180369123816490, Ln2Low = 1.90821492927058770002e-10;

constexpr double Poly(double, double c) { return c; }
template <class... C> constexpr double Poly(double z, double c, C... more) {
    return c + z * Poly(z, more...);
}

/// The sine of an angle: x plus this many quarter turns.
double Turn(double x, int quarter) {
    double k = std::floor(x * (2 / Pi) + 0.5);
    double r =
        ((x - k * 1.57079632673412561417) - k * 6.07710050630396597660e-11) - k * 2.02226624879595063154e-21;
    double z = r * r;
    int q = int(int64_t(k) + quarter) & 3;
    double v = q & 1 ? Poly(z, 1, -1 / 2., 1 / 24., -1 / 720., 1 / 40320., -1 / 3628800., 1 / 479001600.,
                            -1 / 87178291200., 1 / 20922789888000.)
                     : r * Poly(z, 1, -1 / 6., 1 / 120., -1 / 5040., 1 / 362880., -1 / 39916800.,
                                1 / 6227020800., -1 / 1307674368000., 1 / 355687428096000.);
    return q & 2 ? -v : v;
}

/// The arc tangent of a number from 0 to 1, by the series around 0, 1/2 or 1.
double AtanUnit(double a) {
    double at = 0;
    if (a > 0.75) {
        at = Pi / 4;
        a = (a - 1) / (a + 1);
    } else if (a > 0.25) {
        at = 0.4636476090008061;
        a = (a - 0.5) / (1 + 0.5 * a);
    }
    double z = a * a;
    return at + (a - a * z *
                         Poly(z, 1 / 3., -1 / 5., 1 / 7., -1 / 9., 1 / 11., -1 / 13., 1 / 15., -1 / 17.,
                              1 / 19., -1 / 21., 1 / 23., -1 / 25., 1 / 27.));
}

} // namespace

double Sin(double x) { return Turn(x, 0); }
double Cos(double x) { return Turn(x, 1); }
double Tan(double x) { return Sin(x) / Cos(x); }

double Log(double x) {
    auto bits = std::bit_cast<uint64_t>(x);
    int e = int(bits >> 52) - 1023;
    double m = std::bit_cast<double>((bits << 12 >> 12) | 1023ull << 52);
    if (m > 1.4142135623730951) {
        m /= 2;
        e++;
    }
    double s = (m - 1) / (m + 1), z = s * s;
    double tail =
        2 * s * z *
        Poly(z, 1 / 3., 1 / 5., 1 / 7., 1 / 9., 1 / 11., 1 / 13., 1 / 15., 1 / 17., 1 / 19., 1 / 21.);
    return e * Ln2High + (2 * s + (tail + e * Ln2Low));
}

double Exp(double x) {
    double k = std::floor(x / 0.6931471805599453 + 0.5), r = (x - k * Ln2High) - k * Ln2Low;
    return Poly(r, 1, 1, 1 / 2., 1 / 6., 1 / 24., 1 / 120., 1 / 720., 1 / 5040., 1 / 40320., 1 / 362880.,
                1 / 3628800., 1 / 39916800., 1 / 479001600., 1 / 6227020800.) *
           std::bit_cast<double>(uint64_t(int64_t(k) + 1023) << 52);
}

double Pow(double x, double y) {
    if (y == std::floor(y) && std::abs(y) <= 64) {
        double result = 1;
        for (int i = int(std::abs(y)); i > 0; i--) result *= x;
        return y < 0 ? 1 / result : result;
    }
    return x <= 0 ? 0 : Exp(y * Log(x));
}

double Atan2(double y, double x) {
    double ax = std::abs(x), ay = std::abs(y);
    if (ax == 0 && ay == 0) return 0;
    double angle = AtanUnit(std::min(ax, ay) / std::max(ax, ay));
    if (ay > ax) angle = HalfPi - angle;
    if (x < 0) angle = Pi - angle;
    return std::copysign(angle, y);
}

double Asin(double x) {
    x = std::clamp(x, -1.0, 1.0);
    return Atan2(x, std::sqrt((1 - x) * (1 + x)));
}

double Acos(double x) {
    x = std::clamp(x, -1.0, 1.0);
    return Atan2(std::sqrt((1 - x) * (1 + x)), x);
}

} // namespace engine::exact
