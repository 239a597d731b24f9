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
    /// Tiny clicks, each ringing at a pitch between two, so many a second: sand, gravel, bristles.
    static Sound Grains(float seconds, float perSecond, float lowHertz, float highHertz, int seed);
    /// A pure tone whose pitch in hertz may change with the seconds.
    static Sound Tone(float seconds, const std::function<float(float)>& hertz);
    /// A tone for a loop of this length: it and the sway of its pitch, up and down by so many hertz, end
    /// where they began.
    static Sound Drone(float seconds, float hertz, float sway = 0, int sways = 1);
    /// Something that was struck: partials of a base pitch, each dying away by itself.
    struct Partial {
        float pitch, loudness, seconds; ///< times the base pitch; until it has fallen to a thousandth
    };
    static Sound Struck(float hertz, std::initializer_list<Partial> partials);

    // What is done to them

    Sound& LowPass(float hertz, float peak = 0.7f);
    Sound& HighPass(float hertz, float peak = 0.7f);
    Sound& BandPass(float hertz, float peak);
    /// Loudness over the time, smooth between points of (seconds, loudness).
    struct Point {
        float at, loudness;
    };
    Sound& Shape(std::initializer_list<Point> points);
    Sound& Mix(const Sound& layer, float at = 0, float loudness = 1);
    /// Takes the end away and lays it over the beginning, so that the rest repeats without a seam. For noise:
    /// tones would swell where they meet themselves, and want to be a `Drone` that is mixed in afterwards.
    Sound& Loop(float overlapSeconds);
    /// Makes the loudest place this loud; 1 is the most there is.
    Sound& Peak(float loudness);
    /// The same for the mean loudness: for noise, whose peaks fall by chance.
    Sound& Mean(float loudness);

    float Seconds() const { return float(samples.size()) / Rate; }
    /// As a .wav file holds it.
    std::vector<uint8_t> Wav() const;

    std::vector<float> samples;

private:
    struct Filter {
        double b0, b1, b2, a1, a2;
    };
    Sound& Run(const Filter& filter);
};

/// Samples from −1 to 1 as a .wav file holds them; with two channels left and right take turns.
std::vector<uint8_t> WavFile(std::span<const float> samples, int channels, int rate);
