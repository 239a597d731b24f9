#pragma once
#include <span>

namespace engine {

inline constexpr int SpectrumSamples = 2048;

/// How strong each frequency is in 2,048 samples: 1,024 bins in equal steps from 0 Hz to half the sample
/// rate. A pure tone shows as a peak of about its own amplitude.
void MeasureSpectrum(std::span<const float, SpectrumSamples> samples,
                     std::span<float, SpectrumSamples / 2> bins);

} // namespace engine
