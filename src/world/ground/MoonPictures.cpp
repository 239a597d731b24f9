#include "world/ground/MoonPictures.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"
#include "world/addressing/CubeSphere.h"
#include "world/terrain/SphereSteps.h"
#include "world/terrain/VaelTerrain.h"

#include <glm/packing.hpp>

namespace {

constexpr int Tile = 1024;                // texels along the edge of a face's tile: 2 to 4 m each
constexpr float Margin = 0.025f;          // of a tile, round its face
constexpr float SunStep = 0.1f;           // degrees after which the shadows are drawn anew

/// Where a texel of a tile lies on its face, −1 to 1 and a little beyond.
float FacePlace(int texel) { return ((float(texel) + 0.5f) / Tile - Margin) / (1 - 2 * Margin) * 2 - 1; }

/// The bright dust that young craters threw out, in rays.
class Rays {
public:
    explicit Rays(const VaelTerrain& terrain) {
        for (const VaelCraterField::Crater& crater : terrain.craters.Craters()) {
            if (crater.radius > LeastRadius && FloorMod(crater.phase, 1.0f) < YoungShare) young.push_back(crater);
        }
    }

    float At(Vec3 p) const {
        float brightest = 0;
        for (const VaelCraterField::Crater& crater : young) {
            Vec3 way = p - crater.center;
            float reach = Length(way) / crater.radius;
            if (reach > Reach) continue;
            float streaks = TerrainNoise::At(Normalize(way) * 7.0f + crater.phase, 11) * 0.7f +
                            TerrainNoise::At(Normalize(way) * 17.0f + crater.phase, 12) * 0.3f;
            float fade = 1 - reach / Reach;
            float halo = 1 - Smoothstep((reach - 1) / 1.6f);
            brightest = std::max(brightest, fade * fade * Smoothstep((streaks - 0.48f) / 0.25f) + 0.6f * halo);
        }
        return std::min(brightest, 1.0f);
    }

private:
    static constexpr float LeastRadius = 34, YoungShare = 0.09f, Reach = 9;
    std::vector<VaelCraterField::Crater> young;
};

uint8_t Shade(const VaelTerrain& terrain, const Rays& rays, Vec3 direction, const GroundWeights& weights) {
    Vec3 p = direction * terrain.settings.radius;
    float mottled = 0.12f * (TerrainNoise::At(p / 310.0f, 21) - 0.5f) + 0.1f * (TerrainNoise::At(p / 90.0f, 22) - 0.5f) +
                    0.06f * (TerrainNoise::At(p / 27.0f, 23) - 0.5f);
    float shade = (1 + mottled) * (1 - 0.42f * weights.mare) * (1 - 0.07f * weights.crater) * (1 + 0.16f * weights.rim) *
                  (1 + 0.1f * weights.talus);
    shade += 0.34f * rays.At(p);
    return uint8_t(Clamp01(shade * 0.5f) * 255 + 0.5f);
}

TextureInfo Info(int divisor, TextureFormat format, bool mips) {
    return {.width = 3 * Tile / divisor, .height = 2 * Tile / divisor, .format = format,
            .filter = mips ? TextureFilter::Trilinear : TextureFilter::Bilinear, .mips = mips, .keep = false};
}

} // namespace

MoonPictures::MoonPictures(const VaelTerrain& terrain) : radius(terrain.settings.radius) {
    constexpr int Side = Tile + 2; // one texel more all round, for the slopes
    Rays rays(terrain);
    slopes = std::make_shared<Texture>("Slopes of the moon", Info(1, TextureFormat::RG16F, true));
    shades = std::make_shared<Texture>("Shades of the moon", Info(1, TextureFormat::R8, true));
    heights = std::make_shared<Texture>("Heights of the moon", Info(2, TextureFormat::R32F, false));
    std::vector<float> height(size_t(Side * Side)), halved(size_t(Tile * Tile / 4));
    std::vector<uint8_t> shade(size_t(Tile * Tile));
    std::vector<uint32_t> slope(size_t(Tile * Tile));

    for (int face = 0; face < 6; face++) {
        ParallelFor(size_t(Side), [&](size_t row) {
            int y = int(row) - 1;
            for (int x = -1; x <= Tile; x++) {
                GroundWeights weights;
                Vec3 direction = CubeDirection(face, FacePlace(x), FacePlace(y));
                height[row * Side + size_t(x + 1)] = terrain.Sample(direction, weights);
                if (x >= 0 && y >= 0 && x < Tile && y < Tile)
                    shade[size_t(y * Tile + x)] = Shade(terrain, rays, direction, weights);
            }
        });
        ParallelFor(size_t(Tile), [&](size_t y) {
            const float* middle = &height[(y + 1) * Side + 1];
            for (int x = 0; x < Tile; x++) {
                Vec2 place(FacePlace(x), FacePlace(int(y)));
                float metres = radius * 2 * (FacePlace(1) - FacePlace(0)) / std::sqrt(1 + Dot(place, place));
                Vec2 rise(middle[x + 1] - middle[x - 1], middle[x + Side] - middle[x - Side]);
                slope[y * Tile + size_t(x)] = glm::packHalf2x16(rise / metres);
                if (x % 2 == 0 && y % 2 == 0)
                    halved[(y * Tile / 2 + size_t(x)) / 2] =
                        (middle[x] + middle[x + 1] + middle[x + Side] + middle[x + Side + 1]) / 4;
            }
        });
        int left = face % 3 * Tile, bottom = face / 3 * Tile;
        slopes->SetTexels(left, bottom, Tile, Tile, std::span<const uint32_t>(slope));
        shades->SetTexels(left, bottom, Tile, Tile, std::span<const uint8_t>(shade));
        heights->SetTexels(left / 2, bottom / 2, Tile / 2, Tile / 2, std::span<const float>(halved));
    }
}

void MoonPictures::Show(Material& ground) const {
    ground.Set("_MoonSlopes", slopes);
    ground.Set("_MoonShades", shades);
}

void MoonPictures::FollowSun(Vec3 towardsSun, Material& ground) {
    if (!Graphics::Drawing() || Angle(towardsSun, shownSun) < SunStep) return;
    if (!sunlight) {
        RenderTextureInfo info{.width = heights->Width(), .height = heights->Height(), .format = TextureFormat::R8};
        sunlight = std::make_shared<RenderTexture>("Sunlight on the moon", info);
        ground.Set("_MoonSunlight", std::shared_ptr<Texture>(sunlight));
    }
    Material past("Vael/Sunlight");
    past.Set("_TowardsSun", towardsSun);
    past.Set("_Radius", radius);
    sunlight->Copy(heights, past);
    shownSun = towardsSun;
}
