// Draws the ground of the moon as pictures, to judge it by eye without starting the game:
//   terrain-picture FOLDER [SEED]
// writes moon.png (the whole sphere, unrolled), spawn.png (a square of 1,600 m round the start, 1 m per
// pixel), station.png (one of the other stations) and dust.png (the untouched dust round the start).
#include "engine/maths/Scalar.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/VaelTerrain.h"

#include <cstdlib>
#include <filesystem>
#include <fmt/format.h>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC // the engine contains another copy
#include <stb/stb_image_write.h>

namespace {

struct Picture {
    int width, height;

    template <class ColourAt> void Draw(const std::filesystem::path& file, ColourAt&& colourAt) const {
        std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 3);
        ParallelFor(size_t(height), [&](size_t y) {
            for (int x = 0; x < width; x++) {
                Vec3 colour = colourAt(x, int(y));
                uint8_t* pixel = &pixels[(y * size_t(width) + size_t(x)) * 3];
                for (int i = 0; i < 3; i++) pixel[i] = uint8_t(Clamp01(colour[i]) * 255);
            }
        });
        if (!stbi_write_png(file.c_str(), width, height, 3, pixels.data(), width * 3))
            throw std::runtime_error("can't write " + file.string());
    }
};

/// Returns the colour of the ground: lit from one side by a low sun, and darker or brighter by its material.
Vec3 Shade(const VaelTerrain& terrain, Vec3 direction, Vec3 towardsSun) {
    float light =
        std::max(0.0f, Dot(terrain.Normal(direction), Normalize(towardsSun + Normalize(direction) * 0.6f)));
    GroundWeights weights;
    terrain.Sample(direction, weights);
    float rock = 1 - 0.35f * weights.mare - 0.12f * weights.crater + 0.15f * weights.rim;
    return Vec3(1.15f, 1.12f, 1.08f) * std::pow(light, 0.8f) * rock;
}

/// Draws a square of ground round a direction, seen from above but mirrored, with 1 m per pixel.
template <class ColourAt>
void DrawAround(const std::filesystem::path& file, Vec3 centre, float radius, int size, ColourAt&& colourAt) {
    Vec3 east = sphere::Tangent(centre), north = Cross(centre, east);
    Picture{size, size}.Draw(file, [&](int x, int y) {
        Vec3 away = east * float(x - size / 2) + north * float(size / 2 - y);
        return colourAt(Normalize(centre * radius + away), east);
    });
}

} // namespace

int main(int count, char** arguments) {
    if (count < 2) {
        fmt::print("usage: terrain-picture FOLDER [SEED]\n");
        return 1;
    }
    std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    VaelSettings settings;
    if (count > 2) settings.seed = std::atoi(arguments[2]);
    VaelTerrain terrain(settings);
    fmt::print("{} peaks, {} paths, {} craters ({} fresh, {} complex)\n", terrain.landforms.Peaks().size(),
               terrain.landforms.Paths().size(), terrain.craters.Craters().size(),
               terrain.craters.FreshCount(), terrain.craters.ComplexCount());

    Picture moon{4096, 2048};
    moon.Draw(folder / "moon.png", [&](int x, int y) {
        float longitude = (float(x) + 0.5f) / float(moon.width) * 2 * Pi;
        float fromPole = (float(y) + 0.5f) / float(moon.height) * Pi, side = std::sin(fromPole);
        Vec3 direction(std::cos(longitude) * side, std::cos(fromPole), std::sin(longitude) * side);
        return Shade(terrain, direction, Vec3(std::sin(longitude), 0, -std::cos(longitude)));
    });
    auto lit = [&](Vec3 direction, Vec3 east) { return Shade(terrain, direction, -east); };
    DrawAround(folder / "spawn.png", Up, settings.radius, 1600, lit);
    DrawAround(folder / "station.png", VaelStationSites::Others[1].Axis(), settings.radius, 800, lit);
    DrawAround(folder / "dust.png", Up, settings.radius, 800, [&](Vec3 direction, Vec3 east) {
        return Shade(terrain, direction, -east) * 0.6f + Vec3(0.5f, 0.35f, 0.2f) * terrain.Dust(direction);
    });
    return 0;
}
