#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"

#include <cmath>
#include <cstdlib>
#include <random>

namespace engine {
namespace {
constexpr int32_t Largest = 2147483647;
}

SeededRandom::SeededRandom(int32_t seed) {
    int32_t magnitude = seed == INT32_MIN ? Largest : std::abs(seed);
    int32_t value = 161803398 - magnitude, step = 1;
    state[55] = value;
    for (int i = 1; i < 55; i++) {
        int slot = 21 * i % 55;
        state[slot] = step;
        step = value - step;
        if (step < 0) step += Largest;
        value = state[slot];
    }
    for (int round = 0; round < 4; round++) {
        for (int i = 1; i < 56; i++) {
            state[i] = int32_t(uint32_t(state[i]) - uint32_t(state[1 + (i + 30) % 55]));
            if (state[i] < 0) state[i] += Largest;
        }
    }
}

double SeededRandom::Next() {
    if (++next >= 56) next = 1;
    if (++nextPartner >= 56) nextPartner = 1;
    int32_t value = int32_t(uint32_t(state[next]) - uint32_t(state[nextPartner]));
    if (value == Largest) value--;
    if (value < 0) value += Largest;
    state[next] = value;
    return value * (1.0 / Largest);
}

int SeededRandom::Next(int low, int high) { return low + int(Next() * (double(high) - low)); }

namespace random {
namespace {
uint64_t& State() {
    static uint64_t state = [] {
        std::random_device device;
        return uint64_t(device()) << 32 | device();
    }();
    return state;
}
} // namespace

void Seed(uint64_t seed) { State() = seed; }

uint64_t Bits() {
    uint64_t x = State() += 0x9e3779b97f4a7c15;
    x = (x ^ x >> 30) * 0xbf58476d1ce4e5b9;
    x = (x ^ x >> 27) * 0x94d049bb133111eb;
    return x ^ x >> 31;
}

double Value() { return double(Bits() >> 11) * 0x1p-53; }
float Range(float low, float high) { return low + (high - low) * float(Value()); }
int Range(int low, int high) { return low + int(Value() * (double(high) - low)); }

Vec3 InUnitSphere() {
    while (true) {
        Vec3 v(Range(-1.0f, 1.0f), Range(-1.0f, 1.0f), Range(-1.0f, 1.0f));
        if (LengthSquared(v) <= 1) return v;
    }
}

Vec3 OnUnitSphere() {
    while (true) {
        Vec3 v = Normalize(InUnitSphere());
        if (v != Vec3(0)) return v;
    }
}
} // namespace random

float GradientNoise(float x, float y) {
    auto gradient = [](int ix, int iy, float dx, float dy) {
        uint32_t h = uint32_t(ix & 255) * 0x8da6b343u ^ uint32_t(iy & 255) * 0xd8163841u;
        h = (h ^ h >> 15) * 0x2c1b3c6du;
        h ^= h >> 13;
        float angle = float(h & 1023) * (2 * Pi / 1024);
        return std::cos(angle) * dx + std::sin(angle) * dy;
    };
    auto fade = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    int ix = FloorToInt(x), iy = FloorToInt(y);
    float fx = x - float(ix), fy = y - float(iy), u = fade(fx), v = fade(fy);
    float bottom = Lerp(gradient(ix, iy, fx, fy), gradient(ix + 1, iy, fx - 1, fy), u);
    float top = Lerp(gradient(ix, iy + 1, fx, fy - 1), gradient(ix + 1, iy + 1, fx - 1, fy - 1), u);
    return Clamp01(0.5f + 0.70710678f * Lerp(bottom, top, v));
}

} // namespace engine
