#include "engine/audio/Spectrum.h"
#include "engine/maths/Scalar.h"

#include <array>
#include <complex>

namespace engine {
namespace {

using Complex = std::complex<float>;
constexpr int N = SpectrumSamples;

struct Tables {
    std::array<float, N> window; // Blackman-Harris: a strong tone reaches only the bins close to it
    std::array<Complex, N / 2> turns;
    std::array<uint16_t, N> reversed; // each index with its bits in reverse order
    float gain = 0;                   // the peak that a pure tone of amplitude 1 causes

    Tables() {
        for (int i = 0; i < N; i++) {
            float angle = 2 * Pi * float(i) / N;
            window[i] = 0.35875f - 0.48829f * std::cos(angle) + 0.14128f * std::cos(2 * angle) -
                        0.01168f * std::cos(3 * angle);
            gain += window[i] / 2;
            if (i < N / 2) turns[i] = std::polar(1.f, -angle);
            reversed[i] = uint16_t(i == 0 ? 0 : reversed[i / 2] / 2 + (i % 2) * N / 2);
        }
    }
};

} // namespace

void MeasureSpectrum(std::span<const float, N> samples, std::span<float, N / 2> bins) {
    static const Tables tables;
    std::array<Complex, N> wave;
    for (int i = 0; i < N; i++) wave[tables.reversed[i]] = samples[i] * tables.window[i];
    for (int half = 1; half < N; half *= 2) {
        for (int start = 0; start < N; start += half * 2) {
            for (int i = start; i < start + half; i++) {
                Complex turned = wave[i + half] * tables.turns[(i - start) * (N / 2 / half)];
                wave[i + half] = wave[i] - turned;
                wave[i] += turned;
            }
        }
    }
    for (int i = 0; i < N / 2; i++) bins[i] = std::abs(wave[i]) / tables.gain;
}

} // namespace engine
