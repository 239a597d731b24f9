#include "content/ground/GroundTiles.h"
#include "Game.h"
#include "content/kit/Bakery.h"
#include "engine/graphics/TextureArray.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"

#include <algorithm>
#include <numeric>

namespace ground_tiles {
namespace {

constexpr size_t Texels = size_t(Size) * Size;
using Map = std::vector<float>;

uint32_t Mix(uint32_t x) {
    x ^= x >> 16;
    x *= 0x7FEB352D;
    x ^= x >> 15;
    x *= 0x846CA68B;
    return x ^ x >> 16;
}
float Share(uint32_t hash) { return float(hash >> 8) / 16777216; }

size_t At(int x, int y) { return size_t((y & (Size - 1)) * Size + (x & (Size - 1))); }

/// Sets each texel of the map to `value(place, index)`. `place` runs from 0 to 1 across the tile.
template <class F> void Fill(Map& map, F&& value) {
    ParallelFor(
        Size,
        [&](size_t y) {
            for (size_t x = 0; x < Size; x++)
                map[y * Size + x] = value(Vec2(float(x) + 0.5f, float(y) + 0.5f) / float(Size), y * Size + x);
        },
        8);
}

/// Smooth noise between −1 and 1, mostly within ±0.7, with `cells` cells along an edge. It repeats.
float Noise(Vec2 at, int cells, uint32_t seed) {
    at *= float(cells);
    int x = FloorToInt(at.x), y = FloorToInt(at.y);
    Vec2 f = at - Vec2(float(x), float(y)), t = f * f * f * (f * (f * 6.0f - 15.0f) + 10.0f);
    auto corner = [&](int i, int j) {
        uint32_t h =
            Mix(uint32_t(FloorMod(y + j, cells) * cells + FloorMod(x + i, cells)) + seed * 0x9E3779B9u);
        float turn = Share(h) * 2 * Pi;
        return std::cos(turn) * (f.x - float(i)) + std::sin(turn) * (f.y - float(j));
    };
    return Lerp(Lerp(corner(0, 0), corner(1, 0), t.x), Lerp(corner(0, 1), corner(1, 1), t.x), t.y) * 1.4f;
}

/// Octaves of noise, each half the size of the one before and `rough` times as strong.
float Fractal(Vec2 at, int cells, int octaves, float rough, uint32_t seed) {
    float sum = 0, strength = 1;
    for (int i = 0; i < octaves; i++, strength *= rough)
        sum += Noise(at, cells << i, seed + uint32_t(i)) * strength;
    return sum;
}

/// Calls `shape(texel, r, angle)` for each texel within `reach` radii of `centre`; `r` is its distance in
/// radii. The outline is slightly irregular, depending on `seed`.
template <class F> void Stamp(Vec2 centre, float radius, float reach, uint32_t seed, F&& shape) {
    int far = int(radius * reach * 1.15f) + 1;
    IVec2 middle(int(centre.x), int(centre.y));
    float bend = Share(Mix(seed)) * 2 * Pi, oval = 0.05f + 0.1f * Share(Mix(seed + 1));
    for (int dy = -far; dy <= far; dy++) {
        for (int dx = -far; dx <= far; dx++) {
            Vec2 way = Vec2(middle + IVec2(dx, dy)) + 0.5f - centre;
            float angle = std::atan2(way.y, way.x);
            float r = Length(way) / radius *
                      (1 + oval * std::cos(2 * (angle - bend)) + 0.04f * std::cos(5 * angle + bend * 3));
            if (r < reach) shape(At(middle.x + dx, middle.y + dy), r, angle);
        }
    }
}

/// Pits that impacts have left in the dust, with radii from `smallest` to `largest` metres. Each doubling of
/// the radius covers the same share of the ground, so most pits are small. Young pits wipe out older ones
/// beneath them and throw out bright dust.
struct Pits {
    Map height = Map(Texels), tone = Map(Texels);

    Pits(float width, float smallest, float largest, uint32_t seed) {
        constexpr float AreaShare = 0.08f;
        struct Pit {
            Vec2 centre;
            float radius, age;
        };
        std::vector<Pit> pits;
        SeededRandom random{int32_t(seed)};
        for (float from = smallest; from < largest; from *= 2) {
            float to = std::min(from * 2, largest), area = AreaShare * width * width * std::log2(to / from);
            while (area > 0) {
                float radius = from * std::pow(to / from, random.NextFloat());
                area -= Pi * radius * radius;
                pits.push_back(
                    {Vec2(random.NextFloat(), random.NextFloat()) * float(Size), radius, random.NextFloat()});
            }
        }
        std::ranges::stable_sort(pits, std::greater(), &Pit::age);
        float texels = float(Size) / width;
        for (uint32_t i = 0; i < pits.size(); i++) {
            const Pit& pit = pits[i];
            float fresh = std::pow(1 - pit.age, 2.4f), radius = pit.radius;
            float depth = radius * (0.07f + 0.3f * fresh), rim = 0.085f * radius * fresh;
            float soft = Lerp(0.5f, 0.22f, fresh); // width of the rim in radii; worn rims are wider
            Stamp(pit.centre, radius * texels, 3, i, [&](size_t texel, float r, float angle) {
                float wiped = fresh * (1 - Smoothstep((r - 0.9f) / 0.5f));
                float bowl =
                    r < 1.3f ? -depth * std::pow(std::max(1 - r * r / 1.2f, 0.0f), Lerp(1.6f, 1.15f, fresh))
                             : 0;
                float beside = (r - 1.05f) / soft;
                height[texel] =
                    height[texel] * (1 - wiped) + bowl + (rim + 0.008f * radius) * std::exp(-beside * beside);
                float rays = 0.55f + 0.45f * std::cos(angle * 7 + 3 * std::sin(angle * 2 + float(i)));
                float halo = r < 1 ? 0.6f : rays * Clamp01((3 - r) / 2) * Clamp01((3 - r) / 2);
                tone[texel] = tone[texel] * (1 - wiped) + 0.4f * fresh * fresh * halo;
            });
        }
    }
};

/// Adds loose stones. Where several overlap, their heights add up.
void AddStones(Map& height, Map& tone, float width, float smallest, float largest, float share,
               uint32_t seed) {
    SeededRandom random{int32_t(seed)};
    float texels = float(Size) / width, area = share * width * width;
    for (uint32_t i = 0; area > 0; i++) {
        float radius = smallest * std::pow(largest / smallest, std::pow(random.NextFloat(), 2.5f));
        area -= Pi * radius * radius;
        Vec2 centre = Vec2(random.NextFloat(), random.NextFloat()) * float(Size);
        float flat = 0.35f + 0.4f * random.NextFloat(), bright = (random.NextFloat() - 0.4f) * 0.3f;
        Stamp(centre, radius * texels, 1, seed + i, [&](size_t texel, float r, float) {
            float up = std::pow(1 - r * r, 0.6f);
            height[texel] += up * flat * radius;
            tone[texel] += bright * std::min(up * 2, 1.0f);
        });
    }
}

/// Broken rock: plates that tilt a little, with worn steps between them.
struct Plates {
    struct Place {
        float height; // in widths of a plate
        float tone;
    };
    int cells;
    uint32_t seed;
    float sharp; // a higher value makes the steps narrower

    Place Find(Vec2 at) const {
        // Bends the borders between the plates. With a factor above 0.3, they fray into thin hairs.
        at += Vec2(Fractal(at, cells, 4, 0.5f, seed), Fractal(at, cells, 4, 0.5f, seed + 9)) *
              (0.3f / float(cells));
        Vec2 p = at * float(cells);
        int x = FloorToInt(p.x), y = FloorToInt(p.y);
        float whole = 0;
        Place sum{0, 0};
        for (int j = -1; j <= 1; j++) {
            for (int i = -1; i <= 1; i++) {
                uint32_t h =
                    Mix(uint32_t(FloorMod(y + j, cells) * cells + FloorMod(x + i, cells)) + seed * 7919);
                Vec2 centre(float(x + i) + 0.1f + 0.8f * Share(h),
                            float(y + j) + 0.1f + 0.8f * Share(Mix(h + 1)));
                Vec2 way = p - centre;
                float weight = std::exp(-sharp * Dot(way, way)), turn = Share(Mix(h + 2)) * 2 * Pi;
                float steep = 0.14f * Share(Mix(h + 3)), level = Share(Mix(h + 4)) - 0.5f;
                whole += weight;
                sum.height +=
                    weight * (Dot(way, Vec2(std::cos(turn), std::sin(turn))) * steep + 0.12f * level);
                sum.tone += weight * level;
            }
        }
        return {sum.height / whole, sum.tone / whole};
    }
};

struct Scale {
    float smallestPit, largestPit;
    int hills;    // number of the widest hills along an edge
    int plates;   // number of plates along an edge
    float stones; // share of the dust that stones cover
    float smallestStone, largestStone;
};
constexpr Scale Kinds[Scales] = {{0.45f, 6, 5, 11, 0.0004f, 0.3f, 0.55f},
                                 {0.052f, 0.45f, 6, 8, 0.006f, 0.035f, 0.14f},
                                 {0.006f, 0.052f, 7, 9, 0.03f, 0.004f, 0.02f}};

struct Layer {
    Map height, tone;
};

/// Darkens hollows, which see less of the sky. Without this, the ground would look flat whenever the sun is
/// behind the viewer.
void ShadeHollows(Layer& layer, float width, float strength) {
    constexpr int Reach = 4;
    Map rows(Texels), around(Texels);
    auto blur = [](const Map& from, Map& to, int right, int up) {
        Fill(to, [&](Vec2, size_t texel) {
            int x = int(texel) % Size, y = int(texel) / Size;
            float sum = 0;
            for (int i = -Reach; i <= Reach; i++) sum += from[At(x + i * right, y + i * up)];
            return sum / (2 * Reach + 1);
        });
    };
    blur(layer.height, rows, 1, 0);
    blur(rows, around, 0, 1);
    float deep = 1.5f * width / float(Size);
    for (size_t i = 0; i < Texels; i++)
        layer.tone[i] += strength * Clamp((layer.height[i] - around[i]) / deep, -1.0f, 0.6f);
}

Layer MakeDust(int scale) {
    const Scale& kind = Kinds[scale];
    float width = Widths[scale];
    Pits pits(width, kind.smallestPit, kind.largestPit, uint32_t(scale) + 1);
    Layer dust{Map(Texels), Map(Texels)};
    // Height of the widest hills. Smaller ones are equally steep.
    float metres = width / float(kind.hills) * 0.035f;
    Fill(dust.height, [&](Vec2 at, size_t texel) {
        // Dust clumps into clods, with creases between them.
        float clods = std::abs(Noise(at, kind.hills * 9, uint32_t(scale) * 50 + 11)) +
                      0.5f * std::abs(Noise(at, kind.hills * 19, uint32_t(scale) * 50 + 12));
        return pits.height[texel] +
               metres * (Fractal(at, kind.hills, 7, 0.5f, uint32_t(scale) * 50 + 3) + 0.3f * clods);
    });
    Fill(dust.tone, [&](Vec2 at, size_t texel) {
        return 0.5f + pits.tone[texel] + 0.03f * Fractal(at, kind.hills, 3, 0.6f, uint32_t(scale) * 50 + 23) +
               0.09f * Fractal(at, kind.hills * 12, 4, 0.85f, uint32_t(scale) * 50 + 29);
    });
    AddStones(dust.height, dust.tone, width, kind.smallestStone, kind.largestStone, kind.stones,
              uint32_t(scale) + 40);
    ShadeHollows(dust, width, 0.16f);
    return dust;
}

Layer MakeRock(int scale) {
    const Scale& kind = Kinds[scale];
    float width = Widths[scale], cell = width / float(kind.plates);
    uint32_t seed = uint32_t(scale) * 100 + 7;
    Plates large{kind.plates, seed, 26}, small{kind.plates * 4, seed + 1, 14};
    Layer rock{Map(Texels), Map(Texels)};
    Fill(rock.tone, [&](Vec2 at, size_t texel) {
        Plates::Place a = large.Find(at), b = small.Find(at);
        // Rock breaks in layers, which leaves low shelves.
        float shelf = 2.5f * (Fractal(at, kind.plates / 2, 6, 0.5f, seed + 20) + 1),
              floor = std::floor(shelf);
        float stepped = floor + Smoothstep((shelf - floor - 0.55f) / 0.45f);
        float rough = Fractal(at, kind.plates * 3, 6, 0.58f, seed + 30);
        rock.height[texel] =
            cell * (a.height + 0.045f * stepped + 0.014f * rough) + cell / 4 * b.height * 0.8f;
        // Specks of pale and dark minerals, and pale veins
        float mineral = Noise(at, kind.plates * 22, seed + 70),
              vein = Fractal(at, kind.plates / 2, 4, 0.4f, seed + 80) / 0.012f;
        float speckled =
            0.16f * Smoothstep((mineral - 0.2f) / 0.2f) - 0.1f * Smoothstep((-0.2f - mineral) / 0.2f);
        return 0.5f + (scale == 2 ? 0.08f : 0.2f) * a.tone + 0.1f * b.tone + 0.08f * rough +
               speckled * (scale == 2 ? 1 : 0.3f) + 0.08f * Fractal(at, kind.plates, 3, 0.5f, seed + 60) +
               0.13f * std::exp(-vein * vein);
    });
    AddStones(rock.height, rock.tone, width, kind.smallestStone, kind.largestStone * 1.3f,
              kind.stones * 1.6f + 0.002f, seed + 90);
    ShadeHollows(rock, width, 0.1f);
    return rock;
}

/// Returns, for each texel, the share of the tile that is lower.
Map Ranks(const Map& height) {
    std::vector<uint32_t> order(Texels);
    std::iota(order.begin(), order.end(), 0u);
    std::ranges::sort(order, {}, [&](uint32_t texel) { return height[texel]; });
    Map ranks(Texels);
    for (size_t i = 0; i < Texels; i++) ranks[order[i]] = (float(i) + 0.5f) / float(Texels);
    return ranks;
}

void Write(const Layer& layer, const Map& ranks, float width, uint8_t* to) {
    float run = 2 * width / float(Size);
    ParallelFor(
        Size,
        [&](size_t row) {
            for (int x = 0, y = int(row); x < Size; x++) {
                // Rounds at random: otherwise even slopes would show terraces under a low sun.
                uint32_t dice = Mix(uint32_t(At(x, y)) * 3 + 1);
                auto byte = [&](float share) {
                    dice = Mix(dice);
                    return uint8_t(Clamp(share * 255 + Share(dice), 0.0f, 255.0f));
                };
                float right = (layer.height[At(x + 1, y)] - layer.height[At(x - 1, y)]) / run,
                      up = (layer.height[At(x, y + 1)] - layer.height[At(x, y - 1)]) / run;
                size_t texel = At(x, y);
                uint8_t* out = to + texel * 4;
                out[0] = byte(right / (2 * SteepestSlope) + 0.5f);
                out[1] = byte(up / (2 * SteepestSlope) + 0.5f);
                out[2] = byte(layer.tone[texel]);
                out[3] = byte(ranks[texel]);
            }
        },
        8);
}

std::string Path(int scale) { return "Vael/GroundTiles/" + std::to_string(scale); }

} // namespace

std::vector<uint8_t> Paint(int scale) {
    Layer dust = MakeDust(scale), rock = MakeRock(scale);
    Map ranks = Ranks(rock.height);
    std::vector<uint8_t> bytes(2 * 4 * Texels);
    Write(dust, ranks, Widths[scale], bytes.data());
    Write(rock, ranks, Widths[scale], bytes.data() + 4 * Texels);
    return bytes;
}

std::shared_ptr<Texture> Load() {
    TextureInfo info = Texture::ForPictures();
    info.width = info.height = Size;
    info.layers = 2 * Scales;
    info.format = TextureFormat::RGBA8;
    info.anisotropy = 16;
    auto tiles = std::make_shared<TextureArray>("Ground tiles", info);
    for (int scale = 0; scale < Scales; scale++) {
        auto file = Bakery::Load(Path(scale));
        auto bytes = std::as_bytes(std::span(file->Bytes()));
        for (int layer : {0, 1}) {
            tiles->SetTexels(0, 0, Size, Size, bytes.subspan(size_t(layer) * 4 * Texels, 4 * Texels),
                             layer * Scales + scale);
        }
    }
    return tiles;
}

void Register() {
    for (int scale = 0; scale < Scales; scale++)
        Bakery::Register(Path(scale), "ground", [scale] { return Paint(scale); });
}

} // namespace ground_tiles
