#pragma once
#include <cmath>
#include <cstdint>

/// Hundredths of kilograms or dollars, as displays show them: rounded down, never up. Sums of many small
/// amounts may fall short by a trace.
inline int64_t Hundredths(double amount) { return int64_t(std::floor(amount * 100 + 0.0001)); }
