#include "world/ground/MoonPictures.h"

#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"
#include "rules/places/CubeSphere.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/VaelTerrain.h"

#include <glm/packing.hpp>

namespace {

constexpr float Margin = 0.025f; // of a tile, round its face
constexpr float SunStep = 0.1f;  // degrees after which the shadows are drawn anew

/// The bright dust that young craters threw out, in rays.
class Rays {
public:
    explicit Rays(const VaelTerrain& terrain) {
        for (const VaelCraterField::Crater& crater : terrain.craters.Craters()) {
            if (crater.radius > LeastRadius && FloorMod(crater.phase, 1.0f) < YoungShare)
                young.push_back(crater);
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
            brightest =
                std::max(brightest, fade * fade * Smoothstep((streaks - 0.48f) / 0.25f) + 0.6f * halo);
        }
        return std::min(brightest, 1.0f);
    }

private:
    static constexpr float LeastRadius = 34, YoungShare = 0.09f, Reach = 9;
    std::vector<VaelCraterField::Crater> young;
};

uint8_t Shade(const VaelTerrain& terrain, const Rays& rays, Vec3 direction, const GroundWeights& weights) {
    Vec3 p = direction * terrain.settings.radius;
    float mottled = 0.12f * (TerrainNoise::At(p / 310.0f, 21) - 0.5f) +
                    0.1f * (TerrainNoise::At(p / 90.0f, 22) - 0.5f) +
                    0.06f * (TerrainNoise::At(p / 27.0f, 23) - 0.5f);
    float shade = (1 + mottled) * (1 - 0.42f * weights.mare) * (1 - 0.07f * weights.crater) *
                  (1 + 0.16f * weights.rim) * (1 + 0.1f * weights.talus);
    shade += 0.34f * rays.At(p);
    return uint8_t(Clamp01(shade * 0.5f) * 255 + 0.5f);
}

std::shared_ptr<Texture> MakePicture(std::string name, int tile, TextureFormat format, bool mips) {
    TextureInfo info{.width = 3 * tile,
                     .height = 2 * tile,
                     .format = format,
                     .filter = mips ? TextureFilter::Trilinear : TextureFilter::Bilinear,
                     .mips = mips,
                     .keep = false};
    return std::make_shared<Texture>(std::move(name), info);
}

} // namespace

MoonPictures::MoonPictures(const VaelTerrain& terrain, int tile) : radius(terrain.settings.radius) {
    int side = tile + 2, half = tile / 2; // one texel more all round, for the slopes
    Rays rays(terrain);
    slopes = MakePicture("Slopes of the moon", tile, TextureFormat::RG16F, true);
    shades = MakePicture("Shades of the moon", half, TextureFormat::R8, true);
    heights = MakePicture("Heights of the moon", half, TextureFormat::R32F, false);
    std::vector<float> height(size_t(side * side)), halved(size_t(half * half));
    std::vector<uint8_t> shade(size_t(half * half));
    std::vector<uint32_t> slope(size_t(tile * tile));

    // Where a texel of a tile lies on its face, −1 to 1 and a little beyond
    auto place = [&](int texel) {
        return ((float(texel) + 0.5f) / float(tile) - Margin) / (1 - 2 * Margin) * 2 - 1;
    };
    for (int face = 0; face < 6; face++) {
        ParallelFor(size_t(side), [&](size_t row) {
            int y = int(row) - 1;
            for (int x = -1; x <= tile; x++) {
                GroundWeights weights;
                Vec3 direction = CubeDirection(face, place(x), place(y));
                height[row * size_t(side) + size_t(x + 1)] = terrain.Sample(direction, weights);
                if (x >= 0 && y >= 0 && x < tile && y < tile && x % 2 == 0 && y % 2 == 0)
                    shade[size_t(y / 2 * half + x / 2)] = Shade(terrain, rays, direction, weights);
            }
        });
        ParallelFor(size_t(tile), [&](size_t row) {
            int y = int(row);
            const float* middle = &height[size_t((y + 1) * side + 1)];
            for (int x = 0; x < tile; x++) {
                Vec2 at(place(x), place(y));
                float metres = radius * 2 * (place(1) - place(0)) / std::sqrt(1 + Dot(at, at));
                Vec2 rise(middle[x + 1] - middle[x - 1], middle[x + side] - middle[x - side]);
                slope[size_t(y * tile + x)] = glm::packHalf2x16(rise / metres);
                if (x % 2 == 0 && y % 2 == 0)
                    halved[size_t(y / 2 * half + x / 2)] =
                        (middle[x] + middle[x + 1] + middle[x + side] + middle[x + side + 1]) / 4;
            }
        });
        int column = face % 3, line = face / 3;
        slopes->SetTexels(column * tile, line * tile, tile, tile, std::span<const uint32_t>(slope));
        shades->SetTexels(column * half, line * half, half, half, std::span<const uint8_t>(shade));
        heights->SetTexels(column * half, line * half, half, half, std::span<const float>(halved));
    }
}

void MoonPictures::Show(Material& ground) const {
    ground.Set("_MoonSlopes", slopes);
    ground.Set("_MoonShades", shades);
}

void MoonPictures::FollowSun(Vec3 towardsSun, Material& ground) {
    if (!Graphics::Drawing()) return;
    double now = Time::Unscaled();
    float moved = Angle(towardsSun, drawnSun);
    if (moved >= SunStep) {
        std::swap(sunlight, sunlightBefore);
        if (!sunlight) {
            RenderTextureInfo info{
                .width = heights->Width(), .height = heights->Height(), .format = TextureFormat::R8};
            sunlight = std::make_shared<RenderTexture>("Sunlight on the moon", info);
        }
        Material past("Vael/Sunlight");
        past.Set("_TowardsSun", towardsSun);
        past.Set("_Radius", radius);
        sunlight->Copy(heights, past);
        ground.Set("_MoonSunlight", std::shared_ptr<Texture>(sunlight));
        ground.Set("_MoonSunlightBefore",
                   std::shared_ptr<Texture>(sunlightBefore ? sunlightBefore : sunlight));
        // The sun needs as long for the next step as for this one, unless somebody has moved it.
        glideSeconds = moved < 3 * SunStep ? now - drawnAt : 0;
        drawnSun = towardsSun;
        drawnAt = now;
    }
    ground.Set("_SunlightGlide",
               glideSeconds > 0 ? float(std::min((now - drawnAt) / glideSeconds, 1.0)) : 1.0f);
}
