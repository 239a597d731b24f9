#pragma once
#include "Game.h"

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <vector>

/// A sound in the making: layers of noise, grains and tones, each filtered and shaped, mixed into one. Mono,
/// 48,000 samples a second. The same on every machine.
///
///     Sound thud = Sound::Tone(0.3f, [](float t) { return 70 - 40 * t; }).Shape({{0, 0}, {0.01f, 1}, {0.3f,
///     0}}); thud.Mix(Sound::Grains(0.2f, 900, 800, 3000, 1).Shape({{0, 1}, {0.2f, 0}}), 0.02f, 0.4f);
class Sound {
public:
    static constexpr int Rate = 48000;

    explicit Sound(float seconds = 0) : samples(size_t(seconds * Rate)) {}

    // What sounds are made of

    static Sound Noise(float seconds, int seed);
    /// Tiny clicks, `perSecond` of them, each ringing at a pitch between the two: sand, gravel, bristles.
    static Sound Grains(float seconds, float perSecond, float lowHertz, float highHertz, int seed);
    /// A pure tone whose pitch in hertz may change with the seconds.
    static Sound Tone(float seconds, const std::function<float(float)>& hertz);
    /// A tone for a loop of this length. Its pitch sways up and down by `sway` hertz; both the tone and the
    /// sway end where they began.
    static Sound Drone(float seconds, float hertz, float sway = 0, int sways = 1);
    /// A struck sound: partials of a base pitch, each fading at its own rate.
    struct Partial {
        float pitch, loudness, seconds; ///< times the base pitch; until it has fallen to a thousandth
    };
    static Sound Struck(float hertz, std::initializer_list<Partial> partials);

    // What can be done to them

    Sound& LowPass(float hertz, float peak = 0.7f);
    Sound& HighPass(float hertz, float peak = 0.7f);
    Sound& BandPass(float hertz, float peak);
    /// Shapes the loudness over time, smooth between points of (seconds, loudness).
    struct Point {
        float at, loudness;
    };
    Sound& Shape(std::initializer_list<Point> points);
    Sound& Mix(const Sound& layer, float at = 0, float loudness = 1);
    /// Takes the end away and lays it over the beginning, so that the rest repeats without a seam. For noise;
    /// tones would swell where they overlap, so make them with `Drone` and mix them in afterwards.
    Sound& Loop(float overlapSeconds);
    /// Scales it so that its loudest place has this loudness; 1 is the maximum.
    Sound& Peak(float loudness);
    /// The same for the mean loudness: for noise, whose peaks are random.
    Sound& Mean(float loudness);

    float Seconds() const { return float(samples.size()) / Rate; }
    /// The contents of a .wav file.
    std::vector<uint8_t> Wav() const;

    std::vector<float> samples;

private:
    struct Filter {
        double b0, b1, b2, a1, a2;
    };
    Sound& Run(const Filter& filter);
};

/// Samples from −1 to 1 as the contents of a .wav file; with two channels, left and right alternate.
std::vector<uint8_t> WavFile(std::span<const float> samples, int channels, int rate);
