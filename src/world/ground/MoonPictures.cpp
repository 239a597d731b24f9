#include "world/ground/MoonPictures.h"
#include "engine/core/Time.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"
#include "rules/places/CubeSphere.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/VaelTerrain.h"

#include <algorithm>
#include <glm/gtc/type_precision.hpp>

namespace {

constexpr float Margin = 0.025f; // share of a tile, on each side, that shows ground beyond its cube face
constexpr float SunStep = 0.2f;  // degrees that the sun moves before the shadows are drawn again
// The picture of the sunlight is drawn in this many strips, normally in different frames, so that none takes
// too long.
constexpr int Strips = 48;
constexpr int FramesInRoom = 4; // per strip while the player is in a room, if there is no graphics card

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
                  (1 + 0.1f * weights.rim) * (1 + 0.03f * weights.talus);
    shade += 0.34f * rays.At(p);
    return uint8_t(Clamp01(shade * 0.5f) * 255 + 0.5f);
}

/// The slope of a mountain's side after erosion, and how bright it is there.
struct Worn {
    Vec3 slope;
    float bright = 1;
};

/// Adds ridges and gullies that run down a mountain's slope, in several sizes: the finer ones follow the
/// coarser. They are only drawn, and don't change the ground itself.
Worn WearDown(Vec3 p, Vec3 up, Vec3 slope) {
    constexpr float Widest = 110, Strongest = 0.3f, Finer = 0.6f, Gentle = 0.14f, Steep = 0.5f;
    // How much ridges are brightened and gullies darkened, relative to their slopes
    constexpr float Pale = 0.4f;
    float share = Smoothstep((Length(slope) - Gentle) / (Steep - Gentle));
    if (share <= 0) return {slope};
    Worn worn{slope};
    float strength = Strongest * share;
    for (float length = Widest; length > 9; length /= 2, strength *= Finer) {
        Vec3 across = Normalize(Cross(up, worn.slope)), cell = p / (length * 1.4f), first = glm::floor(cell);
        Vec3 t = cell - first;
        t = t * t * (3.0f - 2.0f * t);
        float lean = 0, high = 0;
        for (int corner = 0; corner < 8; corner++) {
            Vec3 side(float(corner & 1), float(corner >> 1 & 1), float(corner >> 2));
            IVec3 at(first + side);
            uint32_t hash =
                uint32_t(at.x) * 73856093u ^ uint32_t(at.y) * 19349663u ^ uint32_t(at.z) * 83492791u;
            hash = (hash ^ hash >> 16) * 0x7FEB352Du;
            float phase = float((hash ^ hash >> 15) & 0xFFFF) / 65536 * 2 * Pi;
            Vec3 weight = glm::mix(1.0f - t, t, side);
            float wave = Dot(cell - first - side, across) * (1.4f * 2 * Pi) + phase,
                  part = weight.x * weight.y * weight.z;
            lean += part * std::sin(wave);
            high -= part * std::cos(wave);
        }
        // Gives ridges straight sides that meet in a sharp edge.
        worn.slope += across * (strength * lean * 1.3f / (0.4f + std::abs(lean)));
        worn.bright += Pale * strength * high;
    }
    return worn;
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
    int side = tile + 2, half = tile / 2; // one more texel on each side, for the slopes
    Rays rays(terrain);
    look = MakePicture("Look of the moon", tile, TextureFormat::RGBA8, true);
    heights = MakePicture("Heights of the moon", half, TextureFormat::R32F, false);
    std::vector<float> height(size_t(side * side)), halved(size_t(half * half));
    std::vector<uint8_t> shade(size_t(half * half));
    std::vector<glm::u8vec4> texels(size_t(tile * tile));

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
        Vec3 axis = CubeDirection(face, 0, 0),
             along = Normalize(ProjectOnPlane(CubeDirection(face, 1, 0), axis)),
             across = Normalize(ProjectOnPlane(CubeDirection(face, 0, 1), axis));
        ParallelFor(size_t(tile), [&](size_t row) {
            int y = int(row);
            const float* middle = &height[size_t((y + 1) * side + 1)];
            for (int x = 0; x < tile; x++) {
                Vec2 at(place(x), place(y));
                float metres = radius * 2 * (place(1) - place(0)) / std::sqrt(1 + Dot(at, at));
                Vec2 rise = Vec2(middle[x + 1] - middle[x - 1], middle[x + side] - middle[x - side]) / metres;
                Vec3 up = CubeDirection(face, at.x, at.y);
                Vec3 plain = along * rise.x + across * rise.y - axis * Dot(at, rise);
                auto [worn, toned] = WearDown(up * radius, up, plain);
                // Converts the slope back to the face's two axes, as the shader expects it.
                Vec3 flat = worn + up * (-Dot(worn, axis) / Dot(up, axis));
                Vec2 slope(Dot(flat, along), Dot(flat, across));
                float steep = Length(plain), brighter = toned + 0.12f * (Length(worn) - steep);

                int h = std::min(x / 2 + (x & 1), half - 1), v = std::min(y / 2 + (y & 1), half - 1);
                auto shadeAt = [&](int i, int j) { return float(shade[size_t(j * half + i)]); };
                float bright =
                    (shadeAt(x / 2, y / 2) + shadeAt(h, y / 2) + shadeAt(x / 2, v) + shadeAt(h, v)) / 4;
                // Rounds up or down at random: otherwise, even slopes would look like terraces under a low
                // sun.
                uint32_t dice = uint32_t(y * tile + x) * 747796405u + 2891336453u;
                auto byte = [&](float value) {
                    dice = (dice ^ dice >> 15) * 0x846CA68Bu;
                    return uint8_t(Clamp(value + float(dice >> 8) / 16777216, 0.0f, 255.0f));
                };
                auto root = [](float s) {
                    return std::copysign(std::sqrt(std::abs(s) / 2), s) * 127.5f + 127.5f;
                };
                texels[size_t(y * tile + x)] = {byte(root(slope.x)), byte(root(slope.y)),
                                                byte(bright * brighter), 255};
                if (x % 2 == 0 && y % 2 == 0)
                    halved[size_t(y / 2 * half + x / 2)] =
                        (middle[x] + middle[x + 1] + middle[x + side] + middle[x + side + 1]) / 4;
            }
        });
        int column = face % 3, line = face / 3;
        look->SetTexels(column * tile, line * tile, tile, tile, std::span<const glm::u8vec4>(texels));
        highest = std::max(highest, *std::ranges::max_element(height));
        heights->SetTexels(column * half, line * half, half, half, std::span<const float>(halved));
    }
}

void MoonPictures::Show(Material& ground) const { ground.Set("_MoonLook", look); }

void MoonPictures::FollowSun(Vec3 towardsSun, Material& ground) {
    if (!Graphics::Drawing()) return;
    if (!sunlight) {
        RenderTextureInfo info{
            .width = heights->Width(), .height = heights->Height(), .format = TextureFormat::RG8};
        sunlight = std::make_shared<RenderTexture>("Sunlight on the moon", info);
        spare = std::make_shared<RenderTexture>("Sunlight on the moon, next", info);
    }
    double now = Time::Unscaled();
    float moved = Angle(towardsSun, drawnSun);
    // Without a graphics card, a strip takes about 4 ms of processor time. From a room, hills are only seen
    // through windows, so the strips can come more slowly.
    bool rests = CurrentGraphicsSettings().simple && Environment::Current().inRoom &&
                 Time::Frame() % FramesInRoom != 0;
    if (drawnSun == Vec3(0) || moved > 10 * SunStep) { // the first time, or the sun has jumped
        drawnSun = towardsSun;
        glideSeconds = 0;
        DrawSunlight(0, Strips);
        ShowSunlight(ground);
    } else if (rests) {
        // the next strip is drawn in a later frame
    } else if (strip < Strips) {
        DrawSunlight(strip, 1);
        if (++strip == Strips) {
            glideSeconds = now - drawnAt; // the next picture will take about as long
            ShowSunlight(ground);
        }
    } else if (moved >= SunStep) {
        drawnSun = towardsSun;
        strip = 0;
    }
    ground.Set("_SunlightGlide",
               glideSeconds > 0 ? float(std::min((now - drawnAt) / glideSeconds, 1.0)) : 1.0f);
}

/// Draws some strips of the next picture, counted from the bottom.
void MoonPictures::DrawSunlight(int first, int count) {
    Material past("Vael/Sunlight");
    past.Set("_Heights", heights);
    past.Set("_TowardsSun", drawnSun);
    past.Set("_Radius", radius);
    past.Set("_Highest", highest);
    past.Set("_Before", std::shared_ptr<Texture>(sunlight));
    float height = float(count) / Strips, low = float(first) / Strips;
    past.Set("_Strip", Vec2(low, height));
    spare->Draw(Mesh::Quad(), past,
                glm::translate(Mat4(1), Vec3(0.5f, low + height / 2, 0)) *
                    glm::scale(Mat4(1), Vec3(1, height, 1)));
}

void MoonPictures::ShowSunlight(Material& ground) {
    std::swap(sunlight, spare);
    strip = Strips;
    drawnAt = Time::Unscaled();
    ground.Set("_MoonSunlight", std::shared_ptr<Texture>(sunlight));
}
