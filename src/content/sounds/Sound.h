#pragma once
#include "Game.h"

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <vector>

/// A mono sound, made from layers of noise, grains and tones that are filtered, shaped and mixed. It has
/// 48,000 samples per second. The maths of this class gives the same result on every computer.
///
/// Example:
///     Sound thud = Sound::Tone(0.3f, [](float t) { return 70 - 40 * t; });
///     thud.Shape({{0, 0}, {0.01f, 1}, {0.3f, 0}});
///     thud.Mix(Sound::Grains(0.2f, 900, 800, 3000, 1).Shape({{0, 1}, {0.2f, 0}}), 0.02f, 0.4f);
class Sound {
public:
    static constexpr int Rate = 48000;

    explicit Sound(float seconds = 0) : samples(size_t(seconds * Rate)) {}

    // Ways to make a sound

    static Sound Noise(float seconds, int seed);
    /// `perSecond` tiny clicks per second, each ringing at a random pitch between the two limits: sand,
    /// gravel, bristles.
    static Sound Grains(float seconds, float perSecond, float lowHertz, float highHertz, int seed);
    /// A pure tone. `hertz` returns its pitch at a time in seconds.
    static Sound Tone(float seconds, const std::function<float(float)>& hertz);
    /// A tone that repeats without a seam. Its pitch sways up and down by `sway` hertz, `sways` times in each
    /// repetition.
    static Sound Drone(float seconds, float hertz, float sway = 0, int sways = 1);
    /// One of the tones in a struck sound.
    struct Partial {
        /// `pitch` is a multiple of the sound's base pitch. `seconds` is how long the tone takes to fade to a
        /// thousandth.
        float pitch, loudness, seconds;
    };
    /// The sound of something that is struck. `hertz` is its base pitch.
    static Sound Struck(float hertz, std::initializer_list<Partial> partials);

    // Ways to change a sound

    Sound& LowPass(float hertz, float peak = 0.7f);
    Sound& HighPass(float hertz, float peak = 0.7f);
    Sound& BandPass(float hertz, float peak);
    /// The loudness at one moment. `at` is in seconds.
    struct Point {
        float at, loudness;
    };
    /// Changes the loudness over time, passing smoothly from point to point.
    Sound& Shape(std::initializer_list<Point> points);
    Sound& Mix(const Sound& layer, float at = 0, float loudness = 1);
    /// Takes the end away and blends it into the beginning, so that the rest repeats without a seam. Only for
    /// noise and grains: overlapping tones would swell, so make tones with `Drone` and mix them in
    /// afterwards.
    Sound& Loop(float overlapSeconds);
    /// Scales the sound so that its loudest sample reaches this value; 1 is the maximum.
    Sound& Peak(float loudness);
    /// Scales the sound to this mean loudness (root mean square). For noise, whose peaks are random.
    Sound& Mean(float loudness);

    float Seconds() const { return float(samples.size()) / Rate; }
    /// Returns the contents of a .wav file.
    std::vector<uint8_t> Wav() const;

    std::vector<float> samples;

private:
    struct Filter {
        double b0, b1, b2, a1, a2;
    };
    Sound& Run(const Filter& filter);
};

/// Returns the contents of a .wav file with these samples, from −1 to 1. With two channels, left and right
/// alternate.
std::vector<uint8_t> WavFile(std::span<const float> samples, int channels, int rate);
