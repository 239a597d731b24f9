#pragma once
#include <cmath>
#include <cstdint>

/// Of kilograms or dollars, as displays show them: cut down, never up. Sums of many small amounts may lack a
/// trace.
inline int64_t Hundredths(double amount) { return int64_t(std::floor(amount * 100 + 0.0001)); }
