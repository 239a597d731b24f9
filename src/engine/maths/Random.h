#pragma once
#include "engine/maths/Vector.h"
#include <array>

namespace engine {

/// Knuth's subtractive generator: the same numbers on every machine for one seed. World generation, shuffles
/// and covers draw from it, and the order of draws is part of what they make.
class SeededRandom {
public:
    explicit SeededRandom(int32_t seed);

    /// The next value in [0, 1).
    double Next();
    /// A whole number from `low` to `high` − 1.
    int Next(int low, int high);
    /// The next value narrowed to a float.
    float NextFloat() { return float(Next()); }

private:
    std::array<int32_t, 56> state{};
    int next = 0, nextPartner = 21;
};

/// Random numbers for looks only, seeded differently in each process unless a test seeds them. Main thread
/// only.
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
