#include "rules/onboarding/EndingScore.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "rules/onboarding/EndingTimes.h"

#include <span>

namespace {

using At = EndingTimes;

constexpr float Rate = EndingScore::Rate, Turn = 2 * Pi;
constexpr int Frames = EndingScore::Rate * 258 / 10;
constexpr float HighestCutoff = 7350; // hertz; a higher one could make the filter unstable
constexpr float WhineEnd = 15.48f, ChordAt = 18.1f, SilentBy = 25.1f; // seconds from the film's start

float Sine(float hertz, float t) { return float(std::sin(double(hertz) * double(t) * 2 * double(Pi))); }

float Saturate(float x) {
    float e = std::exp(2 * Clamp(x, -8.0f, 8.0f));
    return (e - 1) / (e + 1);
}

/// A filter. `Band` lets frequencies near the cutoff through, `Low` those below it.
struct Filter {
    float low = 0, band = 0;

    float Band(float x, float cutoff, float damping) {
        float c = 2 * std::sin(Pi * std::min(cutoff, HighestCutoff) / Rate);
        band += c * (x - low - damping * band);
        low += c * band;
        return band;
    }
    float Low(float x, float cutoff) {
        Band(x, cutoff, 1.4f);
        return low;
    }
};

/// A tone whose pitch may glide.
struct Glide {
    double phase = 0;
    float Step(float hertz) {
        phase += double(hertz * Turn / Rate);
        return float(std::sin(phase));
    }
};

/// The whole piece. Each voice adds its sound to both ears. The voices with noise share one random generator,
/// so a change of their order changes the music.
class Piece {
public:
    std::vector<float> Play();

private:
    struct Ears {
        float left = 0, right = 0;
    };
    /// Short bursts of noise at random moments, each from a random direction.
    struct Crackle {
        float left = 0, strength = 0, decay = 1, pan = 0; // `left`: samples until the burst ends
    };
    struct Burst {
        float shortest, longest;   // seconds
        float faintest, strongest; // shares of the loudness
        float width;               // 0: from the middle; 1: from anywhere between left and right
    };

    float Chance() { return random.NextFloat(); }
    float Noise() { return float(random.Next() * 2 - 1); }
    static int FrameAt(float seconds) { return Clamp(int(seconds * Rate), 0, Frames); }

    /// Adds the result of `sound(seconds)` to every sample between two times.
    template <class F> void Voice(float from, float to, F&& sound) {
        for (int i = FrameAt(from), end = FrameAt(to); i < end; i++) {
            Ears heard = sound(float(i) / Rate);
            left[size_t(i)] += heard.left;
            right[size_t(i)] += heard.right;
        }
    }
    static Ears Both(float value) { return {value, value}; }
    /// A sound from one side: `pan` is −1 for left and 1 for right.
    static Ears From(float pan, float value) {
        float angle = (pan + 1) * Pi / 4;
        return {std::cos(angle) * value * 1.414f, std::sin(angle) * value * 1.414f};
    }

    Ears Step(Crackle& crackle, const Burst& burst, float perSecond, float loudness);
    void Wind();
    void Bells(float at, std::span<const float> notes, float level);
    void Shimmer();
    void Whistle();
    void Impact();
    void Hum();
    void Whine();
    void Blast();
    void LastChord();

    std::vector<float> left = std::vector<float>(Frames), right = left;
    SeededRandom random{11};
};

Piece::Ears Piece::Step(Crackle& crackle, const Burst& burst, float perSecond, float loudness) {
    if (crackle.left < 1) {
        if (perSecond <= 0 || Chance() >= perSecond / Rate) return {};
        crackle.left = Lerp(burst.shortest, burst.longest, Chance()) * Rate;
        crackle.strength = loudness * Lerp(burst.faintest, burst.strongest, Chance());
        crackle.pan = burst.width * Noise();
        crackle.decay = std::exp(-6 / crackle.left);
    }
    float value = crackle.strength * Noise();
    crackle.strength *= crackle.decay;
    crackle.left--;
    return From(crackle.pan, value);
}

/// A gust of wind while the camera takes off from the moon.
void Piece::Wind() {
    constexpr float Begin = 0.15f, End = 5.4f;
    Filter ears[2];
    Voice(Begin, End, [&](float t) -> Ears {
        float x = Clamp01((t - Begin) / (End - Begin)), swell = std::sin(std::pow(x, 1.6f) * Pi);
        float level = 0.22f * swell * swell, cutoff = 220 * std::pow(9.0f, std::sin(std::pow(x, 1.3f) * Pi));
        float first = level * ears[0].Band(Noise(), cutoff, 0.7f);
        return {first, level * ears[1].Band(Noise(), 1.08f * cutoff, 0.7f)};
    });
}

void Piece::Bells(float at, std::span<const float> notes, float level) {
    constexpr float Apart = 0.06f, Rings = 1.8f, Side = 0.35f;
    struct Partial {
        float pitch, level, fades;
    };
    constexpr Partial Partials[] = {{1, 1, 2.2f}, {2.01f, 0.4f, 3.5f}, {3.02f, 0.2f, 5}, {4.23f, 0.1f, 7}};
    for (int k = 0; k < int(notes.size()); k++) {
        float struck = at + Apart * float(k), loudness = level * (1 - 0.1f * float(k));
        Voice(struck, struck + Rings, [&](float t) {
            float since = t - struck, value = 0;
            for (const Partial& part : Partials)
                value +=
                    part.level * Sine(notes[size_t(k)] * part.pitch, since) * std::exp(-part.fades * since);
            return From(k % 2 ? Side : -Side, Clamp01(since / 0.002f) * loudness * value);
        });
    }
}

/// A shimmer from when the moon begins to shine until just before the Earth bursts, softer once the beam has
/// left the moon.
void Piece::Shimmer() {
    constexpr float Notes[] = {1046.5f, 1318.5f, 1568, 2093};
    // Hertz by which the left ear's tones are lower than the notes, and the right ear's higher, so that they
    // beat against each other.
    constexpr float Apart = 0.8f;
    Voice(At::ShineFrom, 15.3f, [&](float t) {
        float level = (1 - Smoothstep((t - At::ChargeFrom) / 0.3f)) * Smoothstep((t - At::ShineFrom) / 4.2f) *
                      (1 - 0.6f * Smoothstep((t - At::BeamAt) / 0.6f));
        level *= 0.02f * (0.75f + 0.25f * Sine(5.5f, t));
        Ears heard;
        for (float note : Notes) {
            heard.left += Sine(note - Apart, t);
            heard.right += Sine(note + Apart, t);
        }
        return Ears{heard.left * level, heard.right * level};
    });
}

/// A whistle that rises while the beam gathers.
void Piece::Whistle() {
    Glide tone;
    Filter breath;
    Voice(At::GlintFrom, At::BeamAt, [&](float t) {
        float h = Clamp01((t - At::GlintFrom) / (At::BeamAt - At::GlintFrom));
        float hertz = 600 * std::pow(3.5f, h) * (1 + 0.015f * Sine(6, t));
        return Both(0.09f * h * h * tone.Step(hertz) + 0.06f * h * h * h * breath.Band(Noise(), 4000, 0.8f));
    });
}

void Piece::Impact() {
    Glide tone;
    Voice(At::BeamAt, 8.8f, [&](float t) {
        float since = t - At::BeamAt, fall = std::exp(-9 * since);
        return Both(0.2f * fall * Sine(70, since) +
                    0.15f * std::exp(-7 * since) * tone.Step(180 + 3000 * fall) +
                    0.18f * std::exp(-120 * since) * Noise());
    });
}

/// The hum of the beam, and the crackling of the Earth that it burns.
void Piece::Hum() {
    constexpr int Overtones = 7;
    constexpr Burst Cracks{0.004f, 0.015f, 0.05f, 0.25f, 0.8f};
    Filter hiss[2], hum[2], rumble[2];
    float drift[2] = {};
    double phase = 0;
    Crackle crackle;
    Voice(At::BeamAt, 15.3f, [&](float t) {
        float heat = Smoothstep((t - At::HeatFrom) / (At::HeatFull - At::HeatFrom));
        float level = Clamp01((t - At::BeamAt) / 0.15f) * (1 - Smoothstep((t - At::ChargeFrom) * 4));
        phase += double(55 * (1 + 0.35f * heat) * Turn / Rate);
        float saw = 0;
        for (int k = 1; k <= Overtones; k++)
            saw += std::sin(float(std::fmod(phase * k, double(Turn))) + 0.7f * float(k)) / float(k);
        saw *= (1 + 0.12f * Sine(11, t)) * (0.6f + 0.4f * heat) * 0.085f;

        float white[2] = {Noise(), Noise()}, value[2];
        for (float& one : drift) one = 0.995f * one + 0.03f * Noise();
        Ears crack = Step(crackle, Cracks, 3 + 40 * heat * heat, 0.3f + 0.7f * heat);
        for (int ear = 0; ear < 2; ear++) {
            float cutoff = (600 + 1800 * heat) * (ear ? 1.03f : 1.0f);
            value[ear] = (0.02f + 0.05f * heat * heat) * (white[ear] - hiss[ear].Low(white[ear], 3000)) +
                         hum[ear].Low(saw, cutoff) + 0.35f * heat * heat * rumble[ear].Low(drift[ear], 90);
        }
        return Ears{level * (value[0] + crack.left), level * (value[1] + crack.right)};
    });
}

/// A whine that rises until just before the Earth bursts.
void Piece::Whine() {
    Glide tone;
    Filter ears[2];
    Voice(At::ChargeFrom, WhineEnd, [&](float t) -> Ears {
        float p = Clamp01((t - At::ChargeFrom) / (WhineEnd - At::ChargeFrom));
        float cutoff = 200 * std::pow(30.0f, p), release = Clamp01((WhineEnd - t) / 0.005f);
        float value = 0.2f * p * p * tone.Step(80 * std::pow(6.0f, p * p)), breath = 0.5f * p * p * p;
        float first = release * (value + breath * ears[0].Low(Noise(), cutoff));
        return {first, release * (value + breath * ears[1].Low(Noise(), cutoff))};
    });
}

void Piece::Blast() {
    constexpr Burst Pieces{0.003f, 0.013f, 0.03f, 0.15f, 0.9f};
    constexpr float PiecesFor = 7; // seconds after the blast in which new crackles of flying pieces begin
    Filter rumble[2], deep[2];
    float drift[2] = {};
    Glide tone;
    Crackle crackle;
    Voice(At::BlastAt, EndingScore::Seconds, [&](float t) {
        float since = t - At::BlastAt, attack = Clamp01(since / 0.002f);
        float cutoff = 120 + 1200 * std::exp(-1.3f * since), roar = 3.2f * std::exp(-1.1f * since);
        float click[2] = {Noise(), Noise()}, value[2];
        for (int ear = 0; ear < 2; ear++)
            value[ear] = 0.9f * std::exp(-55 * since) * click[ear] +
                         0.55f * Saturate(roar * rumble[ear].Low(Noise(), cutoff));
        float boom = 0.6f * std::exp(-0.8f * since) * tone.Step(26 + 40 * std::exp(-1.4f * since));
        Ears flying = Step(crackle, Pieces, since < PiecesFor ? 60 * std::exp(-0.6f * since) : 0,
                           std::exp(-0.3f * since));
        float swell = 1.4f * std::exp(-0.55f * since) * Clamp01(since / 0.3f);
        float gain = (0.65f + 0.2f * std::exp(-2 * since)) * attack;
        for (int ear = 0; ear < 2; ear++) {
            drift[ear] = 0.997f * drift[ear] + 0.04f * Noise();
            value[ear] = Saturate(gain * (value[ear] + boom + swell * deep[ear].Low(drift[ear], 140)));
        }
        return Ears{value[0] + flying.left, value[1] + flying.right};
    });
}

/// A quiet chord that grows louder while the blast dies away.
void Piece::LastChord() {
    constexpr float Notes[] = {73.42f, 110, 164.81f}, Apart = 0.3f;
    Voice(ChordAt, EndingScore::Seconds, [&](float t) {
        float level = 0.016f * (0.8f + 0.2f * Sine(0.25f, t)) * Smoothstep((t - ChordAt) / 3);
        Ears heard;
        for (float note : Notes) {
            heard.left += Sine(note - Apart, t);
            heard.right += Sine(note + Apart, t);
        }
        return Ears{heard.left * level, heard.right * level};
    });
}

std::vector<float> Piece::Play() {
    constexpr float Rising[] = {1568, 2093, 2637, 3136, 4186};
    Wind();
    Bells(At::SweepAt, Rising, 0.13f);
    Shimmer();
    Whistle();
    Impact();
    Hum();
    Whine();
    Blast();
    LastChord();
    Bells(At::TingAt, std::span(Rising).subspan(2), 0.09f);

    std::vector<float> heard(2 * size_t(Frames));
    for (size_t i = 0; i < size_t(Frames); i++) {
        float fade = 1 - Smoothstep(At::FadeFrom, SilentBy, float(i) / Rate);
        heard[2 * i] = fade * Clamp(left[i], -1.0f, 1.0f);
        heard[2 * i + 1] = fade * Clamp(right[i], -1.0f, 1.0f);
    }
    return heard;
}

} // namespace

std::vector<float> EndingScore::Make() { return Piece().Play(); }
