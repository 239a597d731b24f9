#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

// Small mathematical helpers for all code.
namespace engine {

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float DegreesToRadians = Pi / 180, RadiansToDegrees = 180 / Pi;

inline float Clamp01(float x) { return x < 0 ? 0 : x > 1 ? 1 : x; }
inline double Clamp01(double x) { return x < 0 ? 0 : x > 1 ? 1 : x; }
template <class T> T Clamp(T x, T low, T high) { return x < low ? low : x > high ? high : x; }

/// Interpolates between two values; t is clamped to 0..1.
inline float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
inline double Lerp(double a, double b, double t) { return a + (b - a) * Clamp01(t); }
/// Where `value` lies between a and b, clamped to 0..1; 0 when a equals b.
inline float InverseLerp(float a, float b, float value) {
    return a == b ? 0 : Clamp01((value - a) / (b - a));
}

/// 3t² − 2t³ of t clamped to 0..1.
inline float Smoothstep(float t) {
    t = Clamp01(t);
    return t * t * (3 - 2 * t);
}
inline double Smoothstep(double t) {
    t = Clamp01(t);
    return t * t * (3 - 2 * t);
}
/// Rises smoothly from 0 at `from` to 1 at `to`.
inline float Smoothstep(float from, float to, float x) { return Smoothstep((x - from) / (to - from)); }

/// Moves a value towards `target` by at most `step`.
inline float MoveTowards(float from, float target, float step) {
    return std::abs(target - from) <= step ? target : from + (target > from ? step : -step);
}
/// The share of a gap that closes in `seconds` at this rate per second: 1 − e^(−rate · seconds).
inline float Ease(float rate, float seconds) { return 1 - std::exp(-rate * seconds); }

/// Rounds to the nearest whole number, halves to the even one. This is the default rounding.
inline double RoundHalfEven(double x) { return std::nearbyint(x); }
inline float RoundHalfEven(float x) { return std::nearbyint(x); }
inline int RoundToInt(double x) { return int(std::nearbyint(x)); }
/// Rounds to the nearest whole number, halves away from zero.
inline double RoundHalfAway(double x) { return std::round(x); }

/// Rounds down, negative numbers too.
inline int FloorToInt(double x) { // faster than std::floor, a library call on plain x86-64
    int whole = int(x);
    return whole - (x < whole);
}
/// The remainder that has the divisor's sign.
inline int FloorMod(int x, int divisor) {
    int r = x % divisor;
    return r != 0 && (r < 0) != (divisor < 0) ? r + divisor : r;
}
inline float FloorMod(float x, float divisor) { return x - divisor * std::floor(x / divisor); }
inline double FloorMod(double x, double divisor) { return x - divisor * std::floor(x / divisor); }

/// The same angle within −180 to 180 degrees.
inline float WrapDegrees(float degrees) {
    float a = FloorMod(degrees, 360.0f);
    return a > 180 ? a - 360 : a;
}

/// Whether two numbers are equal but for rounding errors: they differ by less than a millionth of the larger
/// one.
inline bool Approximately(float a, float b) {
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * 1.4012985e-45f);
}

/// Moves a value towards a target like a critically damped spring, without overshooting. `speed` belongs to
/// the value: pass the same variable in each call.
float SmoothDamp(float current, float target, float& speed, float smoothSeconds, float seconds,
                 float maximumSpeed = 1e30f);

} // namespace engine
