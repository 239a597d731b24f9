#pragma once
#include "engine/maths/Vector.h"
#include <array>

namespace engine {

/// Knuth's subtractive generator: one seed gives the same numbers on every computer. Terrain, the radio's
/// shuffled tracks and their covers depend on it, and on the order in which numbers are drawn.
class SeededRandom {
public:
    explicit SeededRandom(int32_t seed);

    /// The next value in [0, 1).
    double Next();
    /// A whole number from `low` to `high` − 1.
    int Next(int low, int high);
    /// The next value, rounded to a float.
    float NextFloat() { return float(Next()); }

private:
    std::array<int32_t, 56> state{};
    int next = 0, nextPartner = 21;
};

/// Random numbers for what needn't be the same on every computer. Each process starts with a different seed,
/// unless a test sets one. Main thread only.
namespace random {
void Seed(uint64_t seed);
uint64_t Bits();
double Value(); ///< in [0, 1)
float Range(float low, float high);
int Range(int low, int high); ///< low to high − 1
Vec3 InUnitSphere();
Vec3 OnUnitSphere();
} // namespace random

/// Smooth gradient noise from 0 to 1 over a plane, with a period of 256.
float GradientNoise(float x, float y);

} // namespace engine
