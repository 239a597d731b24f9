#include "rules/terrain/TerrainNoise.h"

#include <cstring>

// The same templates work out a single noise with plain numbers and a batch with vectors, so both give the
// same bits.
namespace {

constexpr uint32_t StepX = 73856093, StepY = 19349663, StepZ = 83492791;

using Floats = float __attribute__((vector_size(16)));
using Ints = int32_t __attribute__((vector_size(16)));
using Words = uint32_t __attribute__((vector_size(16)));

inline float ToFloat(int32_t x) { return float(x); }
inline Floats ToFloat(Ints x) { return __builtin_convertvector(x, Floats); }
inline uint32_t ToWord(int32_t x) { return uint32_t(x); }
inline Words ToWord(Ints x) { return (Words)x; }
inline int32_t ToInt(uint32_t x) { return int32_t(x); }
inline Ints ToInt(Words x) { return (Ints)x; }

/// Replaces std::floor, which is a slow library call on plain x86-64.
inline int32_t Floor(float x) {
    int32_t whole = int32_t(x);
    return whole - (x < float(whole) ? 1 : 0);
}
inline Ints Floor(Floats x) {
    Ints whole = __builtin_convertvector(x, Ints);
    return whole + (x < ToFloat(whole)); // the comparison gives −1 where it is true
}

template <class Word> inline Word Mix(Word h) {
    h = (h ^ h >> 16) * 0x7FEB352Du;
    h = (h ^ h >> 15) * 0x846CA68Bu;
    return h ^ h >> 16;
}

/// The value at a lattice point, multiplied by 2^24 − 1. `Blend` divides the result once, instead of each of
/// the eight corners.
template <class Word> inline auto Corner(Word hash) { return ToFloat(ToInt(Mix(hash) & 0xFFFFFFu)); }

template <class Float> using Corners = TerrainNoise::Corners<Float>;

template <class Int> inline auto CornersOf(Int ix, Int iy, Int iz, Int seed) {
    auto x = ToWord(ix) * StepX, y = ToWord(iy) * StepY, z = ToWord(iz) * StepZ;
    auto x1 = x + StepX, y1 = y + StepY, z1 = (z + StepZ) ^ ToWord(seed);
    z ^= ToWord(seed);
    return Corners<decltype(Corner(x))>{Corner(x ^ y ^ z),   Corner(x1 ^ y ^ z),  Corner(x ^ y1 ^ z),
                                        Corner(x1 ^ y1 ^ z), Corner(x ^ y ^ z1),  Corner(x1 ^ y ^ z1),
                                        Corner(x ^ y1 ^ z1), Corner(x1 ^ y1 ^ z1)};
}

template <class Float> inline Float Between(Float a, Float b, Float t) { return a + (b - a) * t; }
template <class Float> inline Float Smooth(Float t) { return t * t * (3 - 2 * t); }

template <class Float> inline Float Blend(const Corners<Float>& v, Float x, Float y, Float z) {
    x = Smooth(x);
    y = Smooth(y);
    z = Smooth(z);
    Float low = Between(Between(v.v000, v.v100, x), Between(v.v010, v.v110, x), y);
    Float high = Between(Between(v.v001, v.v101, x), Between(v.v011, v.v111, x), y);
    return Between(low, high, z) / 16777215;
}

template <class Float, class Int> inline Float Noise(Float x, Float y, Float z, Int seed) {
    Int ix = Floor(x), iy = Floor(y), iz = Floor(z);
    return Blend(CornersOf(ix, iy, iz, seed), x - ToFloat(ix), y - ToFloat(iy), z - ToFloat(iz));
}

} // namespace

uint32_t TerrainNoise::Hash(int32_t x, int32_t y, int32_t z, int32_t seed) {
    return Mix(uint32_t(seed) ^ uint32_t(z) * StepZ ^ uint32_t(x) * StepX ^ uint32_t(y) * StepY);
}

float TerrainNoise::At(float x, float y, float z, int32_t seed) { return Noise(x, y, z, seed); }

void TerrainNoise::At(const Batch& batch, float* noises) {
    constexpr int Lanes = sizeof(Floats) / sizeof(float);
    for (int i = 0; i < Batch::Size; i += Lanes) {
        Floats x, y, z;
        Ints seed;
        std::memcpy(&x, batch.x + i, sizeof x);
        std::memcpy(&y, batch.y + i, sizeof y);
        std::memcpy(&z, batch.z + i, sizeof z);
        std::memcpy(&seed, batch.seed + i, sizeof seed);
        Floats result = Noise(x, y, z, seed);
        std::memcpy(noises + i, &result, sizeof result);
    }
}

float TerrainNoise::At(Vec3 point, int32_t seed, Cell* cell) {
    if (!cell) return At(point, seed);
    int32_t x = Floor(point.x), y = Floor(point.y), z = Floor(point.z);
    if (!cell->known || cell->x != x || cell->y != y || cell->z != z || cell->seed != seed)
        *cell = {x, y, z, seed, true, CornersOf(x, y, z, seed)};
    return Blend(cell->corners, point.x - float(x), point.y - float(y), point.z - float(z));
}
