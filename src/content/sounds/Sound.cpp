#include "content/sounds/Sound.h"
#include "engine/core/Writer.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"

#include <algorithm>

namespace {

constexpr double FullTurn = 2 * 3.141592653589793;

float Sine(double turns) { return float(exact::Sin((turns - std::floor(turns)) * FullTurn)); }

// Returns the factor per sample by which a sound fades to a thousandth of its loudness in this many seconds.
double Decay(float seconds) { return exact::Exp(-6.907755278982137 / double(seconds * Sound::Rate)); }

} // namespace

Sound Sound::Noise(float seconds, int seed) {
    Sound sound(seconds);
    SeededRandom random(seed);
    for (float& sample : sound.samples) sample = random.NextFloat() * 2 - 1;
    return sound;
}

Sound Sound::Grains(float seconds, float perSecond, float lowHertz, float highHertz, int seed) {
    Sound sound(seconds);
    SeededRandom random(seed);
    int count = int(seconds * perSecond);
    for (int i = 0; i < count; i++) {
        float place = random.NextFloat(), size = random.NextFloat(),
              pitch = lowHertz + (highHertz - lowHertz) * random.NextFloat();
        float loudness = 0.1f + size * size * size; // few large grains among many small ones
        double left = 1, decay = Decay(0.003f + 0.012f * size);
        for (size_t at = size_t(place * float(sound.samples.size())), n = 0;
             at < sound.samples.size() && left > 0.002; at++, n++) {
            sound.samples[at] += loudness * float(left) * Sine(double(pitch) * double(n) / Rate);
            left *= decay;
        }
    }
    return sound;
}

Sound Sound::Tone(float seconds, const std::function<float(float)>& hertz) {
    Sound sound(seconds);
    double turns = 0;
    for (size_t i = 0; i < sound.samples.size(); i++) {
        sound.samples[i] = Sine(turns);
        turns += double(hertz(float(i) / Rate)) / Rate;
    }
    return sound;
}

Sound Sound::Drone(float seconds, float hertz, float sway, int sways) {
    Sound sound(seconds);
    double cycles = std::round(double(hertz * seconds)), length = double(sound.samples.size());
    double swing = double(sway * seconds) / (FullTurn * sways);
    for (size_t i = 0; i < sound.samples.size(); i++) {
        double share = double(i) / length;
        sound.samples[i] = Sine(cycles * share + swing * double(Sine(sways * share)));
    }
    return sound;
}

Sound Sound::Struck(float hertz, std::initializer_list<Partial> partials) {
    float longest = 0;
    for (const Partial& partial : partials) longest = std::max(longest, partial.seconds);
    Sound sound(longest);
    for (const Partial& partial : partials) {
        double left = double(partial.loudness), decay = Decay(partial.seconds);
        for (size_t i = 0; i < size_t(partial.seconds * Rate); i++, left *= decay)
            sound.samples[i] += float(left) * Sine(double(hertz * partial.pitch) * double(i) / Rate);
    }
    for (size_t i = 0; i < 48 && i < sound.samples.size(); i++)
        sound.samples[i] *= float(i) / 48; // a soft beginning, as from a padded mallet
    return sound;
}

Sound& Sound::Run(const Filter& f) {
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    for (float& sample : samples) {
        double x = double(sample), y = f.b0 * x + f.b1 * x1 + f.b2 * x2 - f.a1 * y1 - f.a2 * y2;
        x2 = x1;
        x1 = x;
        y2 = y1;
        y1 = y;
        sample = float(y);
    }
    return *this;
}

namespace {

struct Corner {
    double cosine, width;
    Corner(float hertz, float peak)
        : cosine(exact::Cos(FullTurn * double(hertz) / Sound::Rate)),
          width(exact::Sin(FullTurn * double(hertz) / Sound::Rate) / (2 * double(peak))) {}
};

} // namespace

Sound& Sound::LowPass(float hertz, float peak) {
    Corner c(hertz, peak);
    double a0 = 1 + c.width, b = (1 - c.cosine) / a0;
    return Run({b / 2, b, b / 2, -2 * c.cosine / a0, (1 - c.width) / a0});
}

Sound& Sound::HighPass(float hertz, float peak) {
    Corner c(hertz, peak);
    double a0 = 1 + c.width, b = (1 + c.cosine) / a0;
    return Run({b / 2, -b, b / 2, -2 * c.cosine / a0, (1 - c.width) / a0});
}

Sound& Sound::BandPass(float hertz, float peak) {
    Corner c(hertz, peak);
    double a0 = 1 + c.width;
    return Run({c.width / a0, 0, -c.width / a0, -2 * c.cosine / a0, (1 - c.width) / a0});
}

Sound& Sound::Shape(std::initializer_list<Point> points) {
    for (size_t i = 0; i < samples.size(); i++) {
        float seconds = float(i) / Rate, loudness = (points.end() - 1)->loudness;
        for (const Point* point = points.begin(); point != points.end(); point++) {
            if (seconds >= point->at) continue;
            const Point& before = point == points.begin() ? *point : point[-1];
            loudness = before.loudness +
                       (point->loudness - before.loudness) * Smoothstep(before.at, point->at, seconds);
            break;
        }
        samples[i] *= loudness;
    }
    return *this;
}

Sound& Sound::Mix(const Sound& layer, float at, float loudness) {
    size_t first = size_t(at * Rate);
    samples.resize(std::max(samples.size(), first + layer.samples.size()));
    for (size_t i = 0; i < layer.samples.size(); i++) samples[first + i] += layer.samples[i] * loudness;
    return *this;
}

Sound& Sound::Loop(float overlapSeconds) {
    size_t overlap = std::min(size_t(overlapSeconds * Rate), samples.size() / 2),
           length = samples.size() - overlap;
    for (size_t i = 0; i < overlap; i++) {
        // The beginning fades in like a sine and the end fades out like a cosine, so that together they stay
        // equally loud.
        double share = (double(i) + 0.5) / double(overlap) / 4;
        samples[i] = samples[i] * Sine(share) + samples[length + i] * Sine(share + 0.25);
    }
    samples.resize(length);
    return *this;
}

Sound& Sound::Peak(float loudness) {
    float most = 1e-9f;
    for (float sample : samples) most = std::max(most, std::abs(sample));
    for (float& sample : samples) sample *= loudness / most;
    return *this;
}

Sound& Sound::Mean(float loudness) {
    double sum = 1e-12;
    for (float sample : samples) sum += double(sample * sample);
    float scale = loudness / float(std::sqrt(sum / double(samples.size())));
    for (float& sample : samples) sample *= scale;
    return *this;
}

std::vector<uint8_t> Sound::Wav() const { return WavFile(samples, 1, Rate); }

std::vector<uint8_t> WavFile(std::span<const float> samples, int channels, int rate) {
    auto tag = [](Writer& out, const char* text) { out.Bytes({reinterpret_cast<const uint8_t*>(text), 4}); };
    constexpr uint16_t Plain = 1, Bits = 16;
    uint32_t bytes = uint32_t(samples.size() * 2);
    Writer out;
    tag(out, "RIFF");
    out.UInt32(36 + bytes);
    tag(out, "WAVE");
    tag(out, "fmt ");
    out.UInt32(16);
    out.UInt16(Plain);
    out.UInt16(uint16_t(channels));
    out.UInt32(uint32_t(rate));
    out.UInt32(uint32_t(rate * channels * 2));
    out.UInt16(uint16_t(channels * 2));
    out.UInt16(Bits);
    tag(out, "data");
    out.UInt32(bytes);
    for (float sample : samples)
        out.Int16(int16_t(RoundToInt(double(std::clamp(sample, -1.0f, 1.0f)) * 32767)));
    return out.Take();
}
