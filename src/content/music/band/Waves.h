#pragma once
#include "content/music/band/Score.h"

#include <cmath>
#include <cstdint>
#include <vector>

namespace music {

constexpr float Pi = 3.14159265f;

/// Returns the sine of an angle, read from a table. An angle of 1 is a full turn.
float Sine(double turns);

/// Returns the factor that makes a value fall to 1/e in this many seconds, if it is applied in each sample.
inline float Fall(float seconds) { return std::exp(-1 / (seconds * Rate)); }

/// White noise that is always the same for one seed.
struct Noise {
    uint32_t state;
    explicit Noise(uint32_t seed) : state(seed * 2654435761u + 12345) {}
    float operator()() {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return float(int32_t(state)) / 2147483648.0f;
    }
};

/// A second-order filter.
struct Filter {
    float b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0, x1 = 0, x2 = 0, y1 = 0, y2 = 0;

    static Filter LowPass(float hertz, float q = 0.7f);
    static Filter HighPass(float hertz, float q = 0.7f);
    static Filter BandPass(float hertz, float q);
    static Filter Bell(float hertz, float q, float decibels);
    static Filter HighShelf(float hertz, float decibels);

    float operator()(float x) {
        float y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = x1;
        x1 = x;
        y2 = y1;
        y1 = y;
        return y;
    }
};

/// Two channels of the same length.
struct Stereo {
    std::vector<float> left, right;

    explicit Stereo(int length = 0) : left(size_t(length)), right(size_t(length)) {}
    int Length() const { return int(left.size()); }
    void Run(const Filter& filter); ///< filters both channels alike
    void Scale(float loudness);
    void Add(const Stereo& other, float loudness);
};

/// Returns how loud a recording sounds, in LUFS as defined by ITU-R BS.1770, with both gates.
float Loudness(const Stereo& wave);

inline float FromDecibels(float decibels) { return std::pow(10.0f, decibels / 20); }

} // namespace music
