#include "content/sky/MoonMaps.h"

#include "Game.h"
#include "content/kit/Bakery.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/tasks/Parallel.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/TerrainNoise.h"
#include "rules/terrain/VaelTerrain.h"

namespace {

constexpr int Width = 1024, Height = 512;
constexpr float Relief = 1.6f; // steeper than it is: the maps are looked at from far away
const std::string Folder = "Vael/UI/NightSky/";

enum Map { Ground, Slopes, Dust };
constexpr const char* Names[] = {"vael_colour", "vael_normal", "vael_dust"};

/// All three, one behind the other.
std::vector<uint8_t> Paint() {
    VaelTerrain terrain{VaelSettings()};
    constexpr size_t Texels = size_t(Width) * Height;
    std::vector<float> heights(Texels);
    std::vector<uint8_t> maps(3 * 4 * Texels);
    auto byte = [](float share) { return uint8_t(Clamp01(share) * 255 + 0.5f); };
    auto put = [&](Map map, size_t texel, float r, float g, float b) {
        uint8_t* to = &maps[(size_t(map) * Texels + texel) * 4];
        to[0] = byte(r), to[1] = byte(g), to[2] = byte(b), to[3] = 255;
    };
    ParallelFor(Height, [&](size_t row) {
        float latitude = ((float(row) + 0.5f) / Height - 0.5f) * Pi;
        for (size_t x = 0; x < Width; x++) {
            float longitude = (float(x) + 0.5f) / Width * 2 * Pi;
            Vec3 up(std::cos(latitude) * std::cos(longitude), std::sin(latitude),
                    std::cos(latitude) * std::sin(longitude));
            GroundWeights weights;
            size_t texel = row * Width + x;
            heights[texel] = terrain.Sample(up, weights);
            Vec3 p = up * terrain.settings.radius;
            float mottled = 0.3f * (TerrainNoise::At(p / 310.0f, 21) - 0.5f) +
                            0.2f * (TerrainNoise::At(p / 90.0f, 22) - 0.5f);
            float shade = 0.62f * (1 + mottled) * (1 - 0.5f * weights.mare) * (1 + 0.25f * weights.rim);
            put(Ground, texel, shade, shade, shade);
            float dust = Smoothstep((TerrainNoise::At(p / 140.0f, 31) - 0.25f) / 0.2f);
            put(Dust, texel, dust, dust, dust);
        }
    });
    ParallelFor(Height, [&](size_t row) {
        float metres = 2 * Pi * terrain.settings.radius / Width,
              latitude = ((float(row) + 0.5f) / Height - 0.5f) * Pi;
        size_t above = std::min<size_t>(row + 1, Height - 1), below = row == 0 ? 0 : row - 1;
        for (size_t x = 0; x < Width; x++) {
            float east =
                heights[row * Width + (x + 1) % Width] - heights[row * Width + (x + Width - 1) % Width];
            float north = heights[above * Width + x] - heights[below * Width + x];
            float across = std::max(std::cos(latitude), 0.1f);
            // A normal leans away from what rises.
            put(Slopes, row * Width + x, 0.5f - 0.5f * Relief * east / (2 * metres * across),
                0.5f - 0.5f * Relief * north / (2 * metres), 1);
        }
    });
    return maps;
}

std::shared_ptr<Texture> Load(Map map) {
    TextureInfo info = Texture::ForPictures();
    info.width = Width, info.height = Height;
    info.format = TextureFormat::RGBA8;
    auto file = Bakery::Load(Folder + "maps");
    size_t bytes = size_t(Width) * Height * 4;
    return std::make_shared<Texture>(
        Names[map], info, std::as_bytes(std::span(file->Bytes())).subspan(size_t(map) * bytes, bytes));
}

} // namespace

void RegisterMoonMaps() {
    Bakery::Register(Folder + "maps", "sky", Paint);
    for (Map map : {Ground, Slopes, Dust})
        Resources::Register<Texture>(Folder + Names[map], [map] { return Load(map); });
}
