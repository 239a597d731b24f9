#include "content/music/band/Waves.h"

#include <algorithm>
#include <array>

namespace music {

float Sine(double turns) {
    constexpr int Steps = 4096;
    static const auto table = [] {
        std::array<float, Steps + 1> made;
        for (int i = 0; i <= Steps; i++) made[size_t(i)] = float(std::sin(i * 2 * M_PI / Steps));
        return made;
    }();
    double place = (turns - std::floor(turns)) * Steps;
    int step = int(place);
    float share = float(place - step);
    return table[size_t(step)] + (table[size_t(step) + 1] - table[size_t(step)]) * share;
}

namespace {

struct Corner {
    float cosine, alpha;
    Corner(float hertz, float q) {
        float turn = 2 * Pi * std::min(hertz, Rate * 0.47f) / Rate;
        cosine = std::cos(turn);
        alpha = std::sin(turn) / (2 * q);
    }
};

Filter Made(float b0, float b1, float b2, float a0, float a1, float a2) {
    return {b0 / a0, b1 / a0, b2 / a0, a1 / a0, a2 / a0};
}

} // namespace

Filter Filter::LowPass(float hertz, float q) {
    Corner c(hertz, q);
    float b = 1 - c.cosine;
    return Made(b / 2, b, b / 2, 1 + c.alpha, -2 * c.cosine, 1 - c.alpha);
}

Filter Filter::HighPass(float hertz, float q) {
    Corner c(hertz, q);
    float b = 1 + c.cosine;
    return Made(b / 2, -b, b / 2, 1 + c.alpha, -2 * c.cosine, 1 - c.alpha);
}

Filter Filter::BandPass(float hertz, float q) {
    Corner c(hertz, q);
    return Made(c.alpha, 0, -c.alpha, 1 + c.alpha, -2 * c.cosine, 1 - c.alpha);
}

Filter Filter::Bell(float hertz, float q, float decibels) {
    Corner c(hertz, q);
    float gain = FromDecibels(decibels / 2);
    return Made(1 + c.alpha * gain, -2 * c.cosine, 1 - c.alpha * gain, 1 + c.alpha / gain, -2 * c.cosine,
                1 - c.alpha / gain);
}

Filter Filter::HighShelf(float hertz, float decibels) {
    Corner c(hertz, 0.7f);
    float g = FromDecibels(decibels / 2), root = 2 * std::sqrt(g) * c.alpha, cosine = c.cosine;
    return Made(g * (g + 1 + (g - 1) * cosine + root), -2 * g * (g - 1 + (g + 1) * cosine),
                g * (g + 1 + (g - 1) * cosine - root), g + 1 - (g - 1) * cosine + root,
                2 * (g - 1 - (g + 1) * cosine), g + 1 - (g - 1) * cosine - root);
}

void Stereo::Run(const Filter& filter) {
    for (auto* side : {&left, &right}) {
        Filter own = filter;
        for (float& sample : *side) sample = own(sample);
    }
}

void Stereo::Scale(float loudness) {
    for (auto* side : {&left, &right})
        for (float& sample : *side) sample *= loudness;
}

void Stereo::Add(const Stereo& other, float loudness) {
    for (size_t i = 0; i < left.size(); i++) {
        left[i] += other.left[i] * loudness;
        right[i] += other.right[i] * loudness;
    }
}

float Loudness(const Stereo& wave) {
    // A shelf for the effect of the head, then a high-pass, because ears hear little of the bass.
    Filter head, bass;
    {
        float k = std::tan(Pi * 1681.97f / Rate), high = FromDecibels(4), band = std::pow(high, 0.49967f);
        float damped = k / 0.70718f, a0 = 1 + damped + k * k;
        head = {(high + band * damped + k * k) / a0, 2 * (k * k - high) / a0,
                (high - band * damped + k * k) / a0, 2 * (k * k - 1) / a0, (1 - damped + k * k) / a0};
    }
    {
        float k = std::tan(Pi * 38.1355f / Rate), damped = k / 0.50033f, a0 = 1 + damped + k * k;
        bass = {1, -2, 1, 2 * (k * k - 1) / a0, (1 - damped + k * k) / a0};
    }
    constexpr size_t Step = Rate / 10, Steps = 4; // blocks of 0.4 s that overlap by three quarters
    std::vector<double> tenths(wave.left.size() / Step);
    for (auto* side : {&wave.left, &wave.right}) {
        Filter first = head, second = bass;
        for (size_t i = 0; i < tenths.size() * Step; i++) {
            float heard = second(first((*side)[i]));
            tenths[i / Step] += double(heard * heard) / Step;
        }
    }
    std::vector<double> blocks;
    for (size_t i = 0; i + Steps <= tenths.size(); i++)
        blocks.push_back((tenths[i] + tenths[i + 1] + tenths[i + 2] + tenths[i + 3]) / Steps);
    auto above = [&](double gate) {
        double sum = 0, count = 1e-9;
        for (double block : blocks)
            if (block > gate) {
                sum += block;
                count++;
            }
        return sum / count;
    };
    auto decibels = [](double power) { return float(-0.691 + 10 * std::log10(power + 1e-12)); };
    constexpr double Silence = 1.17e-7; // −70 LUFS
    return decibels(above(std::max(above(Silence) / 10, Silence)));
}

} // namespace music
