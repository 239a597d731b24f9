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

    /// Grains that lie in the dust, or pits where some hit it: `height` for a radius of 1, negative for pits.
    void AddSpots(int count, float smallest, float largest, float height, uint32_t seed) {
        SeededRandom random{int32_t(seed)};
        for (int i = 0; i < count; i++) {
            float radius = smallest * std::pow(largest / smallest, std::pow(random.NextFloat(), 3.0f)); // most are small
            float x = random.NextFloat() * Size, y = random.NextFloat() * Size;
            float strength = height * radius / Size * (0.4f + 0.6f * random.NextFloat()), stretch = 0.7f + 0.6f * random.NextFloat();
            int reach = int(radius * 2) + 1;
            for (int dy = -reach; dy <= reach; dy++) {
                for (int dx = -reach; dx <= reach; dx++) {
                    float u = float(dx) + float(int(x)) - x, v = (float(dy) + float(int(y)) - y) * stretch;
                    float r = std::sqrt(u * u + v * v) / radius;
                    if (r < 2) At(int(x) + dx, int(y) + dy) += strength * std::pow(1 - r * r / 4, 3.0f);
                }
            }
        }
    }
};

} // namespace

std::shared_ptr<Texture> MakeRegolithTexture() {
    Relief relief;
    // Each layer is half as high as the one of twice its size: dust looks alike from near and far.
    float height = 0.0105f;
    for (int count = 12; count <= 384; count *= 2, height *= 0.5f) relief.AddHills(count, height, uint32_t(count));
    relief.AddSpots(900, 5, 34, -0.16f, 1);
    relief.AddSpots(1500, 1.3f, 8, 0.3f, 2);

    std::vector<glm::u8vec4> texels(size_t(Size * Size));
    ParallelFor(Size, [&](size_t row) {
        int y = int(row);
        auto byte = [](float share) { return uint8_t(Clamp01(share) * 255 + 0.5f); };
        for (int x = 0; x < Size; x++) {
            float right = relief.At(x + 1, y) - relief.At(x - 1, y), up = relief.At(x, y + 1) - relief.At(x, y - 1);
            float around = 0;
            constexpr int Far = 7;
            for (IVec2 way : {IVec2(Far, 0), IVec2(-Far, 0), IVec2(0, Far), IVec2(0, -Far), IVec2(5, 5), IVec2(-5, 5), IVec2(5, -5), IVec2(-5, -5)})
                around += relief.At(x + way.x, y + way.y) / 8;
            float above = (relief.At(x, y) - around) * Size; // in texels
            texels[row * Size + size_t(x)] = {byte(right * Size / 4 + 0.5f), byte(up * Size / 4 + 0.5f), byte(0.5f + above * 0.16f),
                                              byte(0.86f + above * 0.3f)};
        }
    });
    TextureInfo info = Texture::ForPictures();
    info.width = info.height = Size;
    info.format = TextureFormat::RGBA8;
    info.keep = false;
    return std::make_shared<Texture>("Regolith", info, std::as_bytes(std::span(texels)));
}
