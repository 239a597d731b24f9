#include "play/rocks/RockTileMaker.h"
#include "engine/maths/Scalar.h"
#include "play/rocks/VaelRockKit.h"
#include "rules/places/CubeSphere.h"
#include "rules/terrain/VaelDustLayer.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/ground/ChunkMesher.h"

#include <algorithm>

namespace {

constexpr float Aside = 0.55f;     // the ground's slope is measured this many widths from a rock's middle
constexpr float Sunk = 0.04f;      // share of its width by which a rock sinks deeper into a steep slope
constexpr float Steep = 0.5f;      // the sine of a steep slope's angle
constexpr float SmallStone = 0.3f; // metres; narrower stones would fit the slope less well, but none exist
constexpr float LeastSolidHeight = 0.35f; // metres above the ground; lower boulders aren't solid
constexpr float Beyond = 5;               // metres by which a tile's rocks may reach beyond its edge

Quat Turn(const VaelScatterField::Rock& rock, Vec3 up) {
    Vec3 side = AxisTurn(Up, rock.tiltAzimuth) * Right;
    return Look(ProjectOnPlane(std::abs(up.y) > 0.9f ? Forward : Up, up), up) * AxisTurn(Up, rock.yaw) *
           AxisTurn(side, rock.tilt);
}

} // namespace

RockTileMaker::RockTileMaker(std::shared_ptr<const VaelTerrain> terrain,
                             std::shared_ptr<const ChunkMesher> mesher, Tops tops)
    : terrain(std::move(terrain)), mesher(std::move(mesher)), tops(std::move(tops)) {}

RockTileKey RockTileMaker::TileAt(int layer, Vec3 direction) const {
    int face = CubeFaceOf(direction), cells = terrain->scatter.CellsPerFace(layer);
    Vec2 place = CubePlace(direction, face);
    auto tile = [&](float along) {
        return Clamp(FloorToInt((along + 1) / 2 * float(cells)), 0, cells - 1) / TileCells[layer];
    };
    return {layer, face, tile(place.x), tile(place.y)};
}

Vec3 RockTileMaker::Centre(RockTileKey key) const {
    float cells = float(terrain->scatter.CellsPerFace(key.layer)), size = float(TileCells[key.layer]);
    auto along = [&](int tile) { return std::min((float(tile) + 0.5f) * size, cells) / cells * 2 - 1; };
    return CubeDirection(key.face, along(key.x), along(key.y));
}

RockTile RockTileMaker::Make(RockTileKey key, std::span<const RockFreeDisc> discs) const {
    RockTile tile;
    if (tops[size_t(key.layer)].empty()) return tile;
    int size = TileCells[key.layer], cells = terrain->scatter.CellsPerFace(key.layer);
    // Most discs of a large base are too far away to matter.
    std::vector<RockFreeDisc> near;
    Vec3 centre = Centre(key) * mesher->MeshGround(Centre(key));
    float reach = 1.5f * float(size) / float(cells) * Length(centre) + Beyond;
    std::ranges::copy_if(discs, std::back_inserter(near), [&](const RockFreeDisc& disc) {
        return Distance(disc.position, centre) < reach + disc.radius;
    });
    std::vector<Placed> placed;
    for (int y = key.y * size; y < std::min(key.y * size + size, cells); y++) {
        for (int x = key.x * size; x < std::min(key.x * size + size, cells); x++) {
            if (auto rock = terrain->scatter.TryRock(key.layer, key.face, x, y))
                Place(*rock, near, placed, tile);
        }
    }
    std::ranges::stable_sort(placed, {}, &Placed::model);
    for (const Placed& rock : placed) {
        if (tile.groups.empty() || tile.groups.back().model != rock.model)
            tile.groups.push_back({rock.model, tile.matrices.size(), 0});
        tile.groups.back().count++;
        tile.matrices.push_back(rock.matrix);
        tile.colours.push_back(rock.colour);
    }
    if (!placed.empty()) tile.width /= float(placed.size());
    return tile;
}

// Finds the plane under a rock, and how many metres the rock must sink into it so that no part of its
// underside hangs in the air.
RockTileMaker::Foot RockTileMaker::FindFoot(Vec3 ground, float width) const {
    Vec3 up = Normalize(ground), side = Normalize(Cross(up, std::abs(up.y) > 0.9f ? Forward : Up));
    auto beside = [&](Vec3 way) {
        Vec3 direction = Normalize(ground + way * (width * Aside));
        return direction * mesher->MeshGround(direction);
    };
    Vec3 ahead = Cross(side, up), corners[] = {beside(side), beside(-side), beside(ahead), beside(-ahead)};
    Vec3 normal = Normalize(Cross(corners[2] - corners[3], corners[0] - corners[1]));
    if (Dot(normal, up) < 0) normal = -normal;
    float lowest = 0;
    for (Vec3 corner : corners) lowest = std::min(lowest, Dot(corner - ground, normal));
    float slope = Length(ProjectOnPlane(normal, up));
    return {normal, -lowest + Sunk * width * Clamp01(slope / Steep)};
}

void RockTileMaker::Place(const VaelScatterField::Rock& rock, std::span<const RockFreeDisc> discs,
                          std::vector<Placed>& placed, RockTile& tile) const {
    // The rock stands on the mesh that is drawn and walked on. At the ground's exact height it might hang in
    // the air.
    Vec3 ground = rock.direction * mesher->MeshGround(rock.direction);
    auto touches = [&](const RockFreeDisc& disc) {
        return Distance(ground, disc.position) < disc.radius + rock.width;
    };
    if (rock.layer != VaelScatterField::Boulder && std::ranges::any_of(discs, touches)) return;

    const std::vector<float>& models = tops[size_t(rock.layer)];
    int model = rock.variant % int(models.size());
    Foot foot{rock.direction, 0};
    if (rock.layer != VaelScatterField::Pebble)
        foot =
            rock.width > SmallStone ? FindFoot(ground, rock.width) : Foot{terrain->Normal(rock.direction), 0};
    Vec3 up = foot.up;
    Quat turn = Turn(rock, up);
    float height = rock.width * rock.heightScale,
          buried = rock.sink * models[size_t(model)] + foot.sunk / height;
    // The moon's up direction in the rock's own space. The shader needs it to bank dust on the uphill side.
    Vec3 upright = Inverse(turn) * rock.direction;
    Vec3 scale(rock.width, height, rock.width), position = ground - up * (height * buried);

    bool dusty = terrain->DustAmount(rock.direction, 0) >= VaelDustLayer::Thinnest;

    if (placed.empty()) tile.origin = position;
    placed.push_back({model, Compose(position - tile.origin, turn, scale),
                      Colour{ToShown(rock.tint / 1.1f), upright.x * 0.5f + 0.5f, upright.z * 0.5f + 0.5f,
                             VaelRockKit::Alpha(Clamp(buried, 0.0f, 0.25f), dusty)}});
    tile.width += rock.width;
    tile.bounds.Add(Bounds::Around(position - tile.origin, Vec3(2 * std::max(rock.width, height))));
    if (rock.layer == VaelScatterField::Boulder &&
        height * (models[size_t(model)] - buried) >= LeastSolidHeight)
        tile.solid.push_back({model, position, turn, scale});
}
