#include "play/map/SectionPicture.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"
#include "rules/places/CubeSphere.h"
#include "rules/regions/VaelRegions.h"

#include <algorithm>
#include <cmath>

using namespace section_picture;

namespace {

constexpr float Margin = 0.025f;       // share of a tile that is margin, at each side
constexpr float FarFromBorder = 0.37f; // share of a section's width; alpha reaches 1 this far from the border
// A cube's face and its margin lie within this angle of the face's middle. The number is the angle's cosine.
constexpr float SameSurface = 0.5f;

/// A rectangle of texels within a face's tile.
struct Area {
    IVec2 low, high; // `high` lies just past the last texel
    bool Empty() const { return low.x >= high.x || low.y >= high.y; }
};

float PlaceOf(int texel) { return ((float(texel) + 0.5f) / Tile - Margin) / (1 - 2 * Margin) * 2 - 1; }
int TexelOf(float place) { return FloorToInt(((place * 0.5f + 0.5f) * (1 - 2 * Margin) + Margin) * Tile); }

/// The part of a face's tile that holds a section; empty if the face doesn't show it.
Area AreaOf(const VaelRegions& regions, int region, int face) {
    Vec3 centre = regions.Centers()[size_t(region)];
    if (Dot(centre, CubeFaces[face].axis) < SameSurface) return {IVec2(0), IVec2(0)};
    Vec2 place = CubePlace(centre, face);
    // The border is half of `away` from the centre, and the corners are a little farther off.
    float away = Distance(centre, regions.Centers()[size_t(regions.Neighbour(region, 0))]);
    float reach = 0.68f * away * (1 + Dot(place, place));
    auto texel = [&](Vec2 at) {
        return glm::clamp(IVec2(TexelOf(at.x), TexelOf(at.y)), IVec2(0), IVec2(Tile));
    };
    return {texel(place - reach), glm::min(texel(place + reach) + 1, IVec2(Tile))};
}

/// Paints a section into a piece of a face's tile.
void Paint(const VaelRegions& regions, int region, int face, const Area& piece, Texel colour, Texel* texels,
           int stride) {
    Area area = AreaOf(regions, region, face);
    area = {glm::max(area.low, piece.low), glm::min(area.high, piece.high)};
    if (area.Empty()) return;
    Vec3 borders[6]; // directions away from each neighbour
    int count = regions.NeighbourCount(region);
    for (int i = 0; i < count; i++)
        borders[i] = Normalize(regions.Centers()[size_t(region)] -
                               regions.Centers()[size_t(regions.Neighbour(region, i))]);
    float width =
        Distance(regions.Centers()[size_t(region)], regions.Centers()[size_t(regions.Neighbour(region, 0))]);
    for (int y = area.low.y; y < area.high.y; y++) {
        for (int x = area.low.x; x < area.high.x; x++) {
            Vec3 way = CubeDirection(face, PlaceOf(x), PlaceOf(y));
            float inside = 1;
            for (int i = 0; i < count; i++) inside = std::min(inside, Dot(way, borders[i]));
            if (inside < 0) continue;
            colour.a = uint8_t(std::min(inside / (FarFromBorder * width), 1.0f) * 255);
            texels[(y - piece.low.y) * stride + x - piece.low.x] = colour;
        }
    }
}

} // namespace

Texel section_picture::ColourOf(SectionLook look) {
    constexpr Texel Colours[] = {
        {204, 120, 56, 0}, {56, 97, 242, 0}, {70, 228, 165, 0}, {236, 238, 240, 0}, {120, 118, 122, 0}};
    return Colours[size_t(look)];
}

std::vector<Texel> section_picture::PaintAll(const VaelRegions& regions, std::span<const SectionLook> looks) {
    std::vector<Texel> picture(size_t(Width) * Height);
    ParallelFor(6, [&](size_t face) {
        Texel* tile = &picture[(face / 3 * Width + face % 3) * Tile];
        for (size_t i = 0; i < looks.size(); i++)
            Paint(regions, int(i), int(face), {IVec2(0), IVec2(Tile)}, ColourOf(looks[i]), tile, Width);
    });
    return picture;
}

std::vector<Patch> section_picture::PaintOne(const VaelRegions& regions, std::span<const SectionLook> looks,
                                             int region) {
    std::vector<Patch> patches;
    for (int face = 0; face < 6; face++) {
        Area area = AreaOf(regions, region, face);
        if (area.Empty()) continue;
        IVec2 size = area.high - area.low;
        Patch patch{face % 3 * Tile + area.low.x, face / 3 * Tile + area.low.y, size.x, size.y, {}};
        patch.texels.resize(size_t(size.x) * size_t(size.y));
        auto paint = [&](int id) {
            Paint(regions, id, face, area, ColourOf(looks[size_t(id)]), patch.texels.data(), size.x);
        };
        // Near the cube's corners a patch is so skewed that it reaches into the second ring of neighbours.
        for (int i = 0; i < regions.NeighbourCount(region); i++) {
            int near = regions.Neighbour(region, i);
            for (int j = 0; j < regions.NeighbourCount(near); j++) paint(regions.Neighbour(near, j));
        }
        patches.push_back(std::move(patch));
    }
    return patches;
}
