#pragma once
#include "content/music/band/Score.h"

#include <cmath>
#include <cstdint>
#include <vector>

namespace music {

constexpr float Pi = 3.14159265f;

/// The sine of an angle in whole turns, from a table.
float Sine(double turns);

/// The factor for each sample of something that falls to 1/e in this many seconds.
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
    void Run(const Filter& filter); ///< the same on both sides
    void Scale(float loudness);
    void Add(const Stereo& other, float loudness);
};

/// How loud it sounds, in LUFS: ITU-R BS.1770, with its gates.
float Loudness(const Stereo& wave);

inline float FromDecibels(float decibels) { return std::pow(10.0f, decibels / 20); }

} // namespace music
