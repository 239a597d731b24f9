#include "play/sky/SkyParts.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Mesh.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"

#include <array>

namespace {

constexpr int FewStars = 7600, ManyStars = 26000; // without and with a graphics card
constexpr int Patches = 4; // stars are sorted into squares on the sides of a cube, this many along each edge
// Limits of the stars' brightness, the lower one for `FewStars`, and the exponent that decides how rare
// bright stars are
constexpr float Brightest = 2.6f, Faintest = 0.065f, Rareness = 0.78f;

// The galaxy's axes: towards its middle, out of its plane, and along its plane
const Mat3 GalaxyAxes(Vec3(0.7779f, -0.3179f, 0.5421f), Vec3(0.47f, 0.8669f, -0.166f),
                      Vec3(-0.4172f, 0.3839f, 0.8238f));

const ValueName PartKind("_SkyPart");

void AddStar(MeshData& mesh, Vec3 way, float bright, Vec3 tint) {
    // The corners of a triangle round a circle with radius 1. A star has no size of its own: it looks about
    // one pixel wide, or a few if it is bright.
    constexpr Vec2 Corners[] = {{0, 2}, {1.7321f, -1}, {-1.7321f, -1}};
    float pixels = 1.4f + 1.3f * std::min(bright, 1.6f);
    for (Vec2 corner : Corners) {
        mesh.indices.push_back(uint32_t(mesh.positions.size()));
        mesh.positions.push_back(way);
        mesh.uvs.push_back(corner);
        mesh.extra.push_back({bright, pixels, 0, 0});
        mesh.colours.push_back(Vec4(tint, 1));
    }
}

std::vector<MeshData> MakeStars(int count) {
    // With more stars, the faintest one is fainter, and there are as many bright ones as before.
    float faintest = Faintest * std::pow(float(FewStars) / float(count), Rareness);
    std::vector<MeshData> patches(6 * Patches * Patches);
    SeededRandom random(1969);
    for (int made = 0; made < count;) {
        Vec3 way = Vec3(random.NextFloat(), random.NextFloat(), random.NextFloat()) * 2.0f - 1.0f;
        float length = Length(way);
        if (length > 1 || length < 0.1f) continue;
        way /= length;
        float height = Dot(way, GalaxyAxes[1]); // stars crowd near the galaxy's plane
        if (random.NextFloat() > 0.42f + 0.58f * std::exp(-height * height * 14)) continue;
        made++;
        float bright =
            std::min(faintest * std::pow(std::max(random.NextFloat(), 1e-4f), -Rareness), Brightest);
        float heat = random.NextFloat();
        Vec3 tint = heat < 0.25f  ? Vec3(1, 0.8f, 0.62f)
                    : heat < 0.7f ? Vec3(1, 0.97f, 0.93f)
                                  : Vec3(0.78f, 0.87f, 1);
        Vec3 size = glm::abs(way);
        int axis = size.x > size.y && size.x > size.z ? 0 : size.y > size.z ? 1 : 2;
        auto cell = [&](int other) {
            float place = way[(axis + other) % 3] / size[axis];
            return Clamp(int((place * 0.5f + 0.5f) * Patches), 0, Patches - 1);
        };
        int side = axis * 2 + (way[axis] > 0);
        AddStar(patches[size_t((side * Patches + cell(1)) * Patches + cell(2))], way, bright, tint);
    }
    return patches;
}

MeshData MakeGalaxy() {
    constexpr int Across = 48, High = 4;
    constexpr float Height = 0.9f;
    MeshData band;
    for (int row = 0; row <= High; row++) {
        for (int column = 0; column <= Across; column++) {
            float turn = float(column) / Across, v = float(row) / High, up = (v - 0.5f) * Height;
            float flat = std::sqrt(1 - up * up);
            band.positions.push_back(
                GalaxyAxes * Vec3(std::cos(turn * 2 * Pi) * flat, up, std::sin(turn * 2 * Pi) * flat));
            band.uvs.push_back({turn, v});
            if (row == High || column == Across) continue;
            uint32_t a = uint32_t(row * (Across + 1) + column), b = a + Across + 1;
            band.indices.insert(band.indices.end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    }
    return band;
}

/// Makes a square for the sun or the Earth. The shader moves its corners to the right place, so its box has
/// to cover the whole sky.
MeshData MakeDisc() {
    MeshData disc;
    disc.positions = {Vec3(-1), Vec3(1), Vec3(-1), Vec3(1)};
    disc.uvs = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    disc.indices = {0, 2, 3, 0, 3, 1};
    return disc;
}

} // namespace

std::vector<SkyPart> SkyParts::Make() {
    std::vector<SkyPart> parts;
    auto add = [&](MeshData data, Kind kind) {
        parts.push_back({std::make_shared<Mesh>("sky", std::move(data)), {}});
        parts.back().values.Set(PartKind, float(kind));
    };
    add(MakeGalaxy(), Galaxy);
    static const std::vector<MeshData> stars = MakeStars(Graphics::Software() ? FewStars : ManyStars);
    for (const MeshData& patch : stars) {
        if (!patch.indices.empty()) add(patch, Stars);
    }
    add(MakeDisc(), Sun);
    add(MakeDisc(), Earth);
    return parts;
}

void SkyParts::Turn(std::vector<SkyPart>& parts, Quat stars, bool night, bool earth) {
    for (SkyPart& part : parts) {
        int kind = int(part.values.GetFloat(PartKind));
        if (kind <= Galaxy) part.turn = stars;
        if (kind == Galaxy) part.shown = night;
        if (kind == Earth) part.shown = earth;
    }
}
