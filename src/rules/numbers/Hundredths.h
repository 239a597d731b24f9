#pragma once
#include <cmath>
#include <cstdint>

/// Hundredths of a kilogram, rounded down, as displays show them. The small addition is for sums of many
/// amounts, which may fall just short of the exact value.
inline int64_t Hundredths(double amount) { return int64_t(std::floor(amount * 100 + 0.0001)); }
