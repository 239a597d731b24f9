#include "content/ground/RegolithTexture.h"

#include "Game.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"

#include <vector>

namespace {

constexpr int Size = 1024; // texels along an edge
int Wrap(int texel) { return texel & (Size - 1); }

/// Heights in widths of the tile, continued on the other side of every edge.
class Relief {
public:
    std::vector<float> heights = std::vector<float>(size_t(Size * Size));

    float& At(int x, int y) { return heights[size_t(Wrap(y) * Size + Wrap(x))]; }

    /// Smooth random hills, `count` along an edge.
    void AddHills(int count, float height, uint32_t seed) {
        SeededRandom random{int32_t(seed)};
        std::vector<float> corners(size_t(count * count));
        for (float& corner : corners) corner = (random.NextFloat() - 0.5f) * height;
        ParallelFor(Size, [&](size_t row) {
            for (int x = 0; x < Size; x++) {
                float s = float(x) * float(count) / Size, t = float(row) * float(count) / Size;
                int i = int(s), j = int(t);
                auto corner = [&](int a, int b) { return corners[size_t(b % count * count + a % count)]; };
                auto ease = [](float f) { return f * f * f * (f * (f * 6 - 15) + 10); };
                float fs = ease(s - float(i)), ft = ease(t - float(j));
                heights[row * Size + size_t(x)] += Lerp(Lerp(corner(i, j), corner(i + 1, j), fs),
                                                        Lerp(corner(i, j + 1), corner(i + 1, j + 1), fs), ft);
            }
        });
    }

    /// Pits of all sizes, as dust has them that was hit for ages. Few are fresh and have a rim. `depth` is
    /// that of a fresh one with a radius of 1.
    void AddPits(int count, float smallest, float largest, float depth, uint32_t seed) {
        SeededRandom random{int32_t(seed)};
        for (int i = 0; i < count; i++) {
            float radius =
                smallest /
                std::pow(1 - random.NextFloat() * (1 - smallest * smallest / (largest * largest)), 0.5f);
            float x = random.NextFloat() * Size, y = random.NextFloat() * Size,
                  fresh = std::pow(random.NextFloat(), 5.0f);
            float strength = depth * radius / Size * Lerp(0.35f, 1, fresh);
            Stamp(x, y, radius, 2.2f, [&](float r) {
                float inside = std::max(1 - r * r, 0.0f), beside = (r - 1) / 0.38f;
                float bowl = 0.26f * std::exp(-beside * beside) - 1.1f * std::pow(inside, 1.6f);
                float worn = -std::pow(std::max(1 - r * r / 3, 0.0f), 3.0f) * 0.9f;
                return strength * Lerp(worn, bowl, fresh);
            });
        }
    }

    /// Crumbs that lie on the dust.
    void AddCrumbs(int count, float smallest, float largest, float height, uint32_t seed) {
        SeededRandom random{int32_t(seed)};
        for (int i = 0; i < count; i++) {
            float radius =
                smallest * std::pow(largest / smallest, std::pow(random.NextFloat(), 4.0f)); // most are small
            float x = random.NextFloat() * Size, y = random.NextFloat() * Size;
            float strength = height * radius / Size * (0.5f + 0.5f * random.NextFloat());
            Stamp(x, y, radius, 1.3f,
                  [&](float r) { return strength * std::pow(std::max(1 - r * r / 1.69f, 0.0f), 1.5f); });
        }
    }

private:
    /// Adds a shape given by the distance from its middle in radii. None is perfectly round.
    template <class Shape> void Stamp(float x, float y, float radius, float farthest, Shape shape) {
        int reach = int(radius * farthest * 1.2f) + 1;
        for (int dy = -reach; dy <= reach; dy++) {
            for (int dx = -reach; dx <= reach; dx++) {
                float u = float(dx) + float(int(x)) - x, v = float(dy) + float(int(y)) - y;
                float square = u * u + v * v, bent = x + y; // another shape for each place
                float oval = (u * u - v * v) * std::cos(bent) + 2 * u * v * std::sin(bent);
                float r = std::sqrt(square + 0.2f * oval) / radius;
                if (r < farthest) At(int(x) + dx, int(y) + dy) += shape(r);
            }
        }
    }
};

} // namespace

std::shared_ptr<Texture> MakeRegolithTexture() {
    Relief relief;
    // Each layer is half as high as the one of twice its size: dust looks alike from near and far.
    float height = 0.005f;
    for (int count = 12; count <= 384; count *= 2, height *= 0.5f)
        relief.AddHills(count, height, uint32_t(count));
    relief.AddPits(9000, 2.5f, 110, 0.30f, 1);
    relief.AddCrumbs(2600, 1, 7, 0.75f, 2);

    std::vector<glm::u8vec4> texels(size_t(Size * Size));
    ParallelFor(Size, [&](size_t row) {
        int y = int(row);
        auto byte = [](float share) { return uint8_t(Clamp01(share) * 255 + 0.5f); };
        for (int x = 0; x < Size; x++) {
            float right = relief.At(x + 1, y) - relief.At(x - 1, y),
                  up = relief.At(x, y + 1) - relief.At(x, y - 1);
            float around = 0;
            constexpr int Far = 7;
            for (IVec2 way : {IVec2(Far, 0), IVec2(-Far, 0), IVec2(0, Far), IVec2(0, -Far), IVec2(5, 5),
                              IVec2(-5, 5), IVec2(5, -5), IVec2(-5, -5)})
                around += relief.At(x + way.x, y + way.y) / 8;
            float above = (relief.At(x, y) - around) * Size; // in texels
            texels[row * Size + size_t(x)] = {byte(right * Size / 4 + 0.5f), byte(up * Size / 4 + 0.5f),
                                              byte(0.5f + above * 0.16f), byte(0.86f + above * 0.3f)};
        }
    });
    TextureInfo info = Texture::ForPictures();
    info.width = info.height = Size;
    info.format = TextureFormat::RGBA8;
    info.keep = false;
    return std::make_shared<Texture>("Regolith", info, std::as_bytes(std::span(texels)));
}
