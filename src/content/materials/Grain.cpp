#include "content/materials/Grain.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"

namespace {

constexpr int Size = GrainSize;

uint32_t Mix(uint32_t x) {
    x ^= x >> 16;
    x *= 0x7FEB352D;
    x ^= x >> 15;
    x *= 0x846CA68B;
    return x ^ x >> 16;
}

// Smooth noise from 0 to 1 with `cells` cells across the tile, which repeats.
float Noise(Vec2 at, int cells, uint32_t seed) {
    at *= float(cells);
    int x = FloorToInt(double(at.x)), y = FloorToInt(double(at.y));
    Vec2 f = at - Vec2(float(x), float(y)), t = f * f * (3.0f - 2.0f * f);
    auto value = [&](int i, int j) {
        uint32_t cell = uint32_t(FloorMod(y + j, cells) * cells + FloorMod(x + i, cells));
        return float(Mix(cell + seed * 7919) >> 8) / 16777216;
    };
    float low = value(0, 0) + (value(1, 0) - value(0, 0)) * t.x,
          high = value(0, 1) + (value(1, 1) - value(0, 1)) * t.x;
    return low + (high - low) * t.y;
}

float Fractal(Vec2 at, int cells, int octaves, uint32_t seed) {
    float sum = 0, strength = 0.5f, whole = 0;
    for (int i = 0; i < octaves; i++, strength /= 2) {
        sum += Noise(at, cells << i, seed + uint32_t(i)) * strength;
        whole += strength;
    }
    return sum / whole;
}

// Noise is mostly near 0.5; this spreads it over the range from 0 to 1.
float Spread(float noise) { return Smoothstep(0.22f, 0.78f, noise); }

struct Texel {
    float height = 0; // thousandths of the tile's width
    float tone = 0.5f, wear = 0.5f;
};

Texel At(Grain kind, Vec2 at) {
    Texel texel;
    float broad = Fractal(at, 4, 5, 1), chips = Spread(Fractal(at, 15, 4, 40));
    texel.wear = chips;
    switch (kind) {
    case Grain::Paint: // a faint orange-peel texture, worn here and there
        texel.height = 0.10f * Noise(at, 110, 20) + 0.25f * Noise(at, 24, 21);
        texel.tone = 0.5f + 0.5f * (broad - 0.5f) + 0.12f * (Noise(at, 150, 3) - 0.5f);
        break;
    case Grain::Plastic: // moulded, with a leather texture
        texel.height = 0.5f * std::abs(Noise(at, 120, 20) - 0.5f) + 0.4f * std::abs(Noise(at, 71, 22) - 0.5f);
        texel.tone = 0.5f + 0.5f * (broad - 0.5f);
        break;
    case Grain::Metal: // satin, with water marks
        texel.height = 0.07f * Noise(at, 200, 20);
        texel.tone = 0.5f + 0.9f * (broad - 0.5f) + 0.3f * (Noise(at, 180, 9) - 0.5f);
        break;
    case Grain::Rubber:
        texel.height = 0.45f * Noise(at, 160, 20) + 0.3f * Noise(at, 60, 21);
        texel.tone = 0.5f + 0.7f * (broad - 0.5f);
        break;
    case Grain::Cloth: { // threads over and under each other, 100 across the tile
        Vec2 thread = at * 100.0f;
        bool over = (FloorToInt(double(thread.x)) + FloorToInt(double(thread.y))) % 2 == 0;
        Vec2 aside = thread - Vec2(std::floor(thread.x), std::floor(thread.y)) - 0.5f;
        float round = over ? aside.x : aside.y, along = over ? aside.y : aside.x;
        texel.height = 1.1f * std::sqrt(std::max(1 - 3.2f * round * round - 0.9f * along * along, 0.0f)) +
                       1.2f * Noise(at, 12, 5);
        texel.tone = 0.42f + 0.16f * texel.height / 1.1f + 0.35f * (broad - 0.5f);
        break;
    }
    case Grain::Stone:
        texel.height = 3.0f * Fractal(at, 16, 5, 20) + 0.8f * Noise(at, 190, 26);
        texel.tone = 0.5f + 0.9f * (Fractal(at, 8, 6, 33) - 0.5f);
        break;
    case Grain::Hair: { // upright strands, 64 across the tile
        float strand = at.x * 64 + 0.6f * Noise({at.x, at.y}, 6, 3),
              aside = strand - std::floor(strand) - 0.5f;
        texel.height = 4.5f * std::sqrt(std::max(1 - 3.6f * aside * aside, 0.0f));
        texel.tone = 0.25f + 0.5f * float(Mix(uint32_t(FloorMod(int(strand), 64)) + 5) & 255) / 255 +
                     0.05f * texel.height;
        break;
    }
    }
    return texel;
}

// Adds fine scratches from years of use, bright, worn and slightly recessed.
void Scratch(std::vector<Texel>& texels, int count, float depth) {
    SeededRandom random(77);
    for (int i = 0; i < count; i++) {
        Vec2 at(random.NextFloat() * Size, random.NextFloat() * Size);
        Vec2 way = Normalize(Vec2(random.NextFloat() - 0.5f, random.NextFloat() - 0.5f));
        float length = 10 + 120 * random.NextFloat() * random.NextFloat(),
              bend = (random.NextFloat() - 0.5f) * 0.012f;
        for (float done = 0; done < length; done += 0.5f) {
            float press = 1 - std::abs(2 * done / length - 1);
            Texel& texel = texels[size_t(FloorMod(int(at.y), Size) * Size + FloorMod(int(at.x), Size))];
            texel.wear = std::max(texel.wear, 0.75f + 0.25f * press);
            texel.tone = std::max(texel.tone, 0.55f + 0.2f * press);
            texel.height = std::min(texel.height, texel.height - depth * press * 0.5f);
            at += way * 0.5f;
            way = Normalize(way + Vec2(-way.y, way.x) * bend);
        }
    }
}

} // namespace

std::vector<uint8_t> MakeGrain(Grain kind) {
    std::vector<Texel> texels(size_t(Size) * Size);
    ParallelFor(
        Size,
        [&](size_t y) {
            for (size_t x = 0; x < Size; x++)
                texels[y * Size + x] = At(kind, (Vec2(float(x), float(y)) + 0.5f) / float(Size));
        },
        8);
    if (kind == Grain::Paint || kind == Grain::Plastic) Scratch(texels, 70, 0.05f);
    if (kind == Grain::Metal) Scratch(texels, 260, 0.04f);

    std::vector<uint8_t> bytes;
    for (int y = 0; y < Size; y++) {
        for (int x = 0; x < Size; x++) {
            auto at = [&](int i, int j) {
                return texels[size_t(FloorMod(y + j, Size) * Size + FloorMod(x + i, Size))];
            };
            Vec2 slope = Vec2(at(1, 0).height - at(-1, 0).height, at(0, 1).height - at(0, -1).height) *
                         (0.001f * Size / 2);
            for (float part : {slope.x / 2 + 0.5f, slope.y / 2 + 0.5f, at(0, 0).tone, at(0, 0).wear})
                bytes.push_back(uint8_t(Clamp01(part) * 255 + 0.5f));
        }
    }
    return bytes;
}

std::vector<uint8_t> MakeSoil(Colour light, Colour dark, int coarseness) {
    std::vector<uint8_t> bytes(size_t(Size) * Size * 4);
    ParallelFor(
        Size,
        [&](size_t y) {
            for (size_t x = 0; x < Size; x++) {
                Vec2 at = (Vec2(float(x), float(y)) + 0.5f) / float(Size);
                float tone =
                    0.5f * Spread(Fractal(at, 5, 5, 3)) + 0.5f * Spread(Fractal(at, coarseness, 3, 9));
                Vec4 colour = Lerp(dark, light, tone).Vector();
                for (int k = 0; k < 4; k++)
                    bytes[(y * Size + x) * 4 + size_t(k)] = uint8_t(Clamp01(colour[k]) * 255 + 0.5f);
            }
        },
        8);
    return bytes;
}
