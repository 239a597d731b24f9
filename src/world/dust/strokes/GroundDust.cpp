#include "world/dust/strokes/GroundDust.h"
#include "rules/terrain/VaelDustLayer.h"
#include "rules/terrain/VaelTerrain.h"
#include <optional>

namespace {

constexpr int Blocks = GroundDust::TileCells / GroundDust::BlockCells;
constexpr size_t TilesKept = 4096; ///< enough for a crew of sixteen, each in a place of their own

/// Returns the index in `tiles` at which a tile is kept. Tiles close to each other hardly ever share one.
size_t PlaceOf(uint64_t key) { return size_t(key * 0x9E3779B97F4A7C15 >> 52) % TilesKept; }

} // namespace

GroundDust::GroundDust(const VaelTerrain& terrain, std::function<bool(Vec3)> onApron)
    : terrain(terrain), onApron(std::move(onApron)), tiles(TilesKept) {}

const GroundDust::Tile& GroundDust::TileAt(const ChunkCells& chunk, int chunkId, int x, int y) {
    int column = x / TileCells, row = y / TileCells;
    uint64_t key = (uint64_t(chunkId) + 1) << 20 | uint64_t(row) << 10 | uint64_t(column);
    Tile& tile = tiles[PlaceOf(key)];
    if (tile.key != key) {
        tile = {.key = key};
        Weigh(chunk, column * TileCells, row * TileCells, tile);
        Cover(chunk, column * TileCells, row * TileCells, tile);
    }
    return tile;
}

void GroundDust::Weigh(const ChunkCells& chunk, int left, int bottom, Tile& tile) const {
    const VaelSettings& settings = terrain.settings;
    VaelTerrain::NoiseCell amountNoise, thicknessNoise;
    double side = chunk.Step() * chunk.Radius(), middle = (BlockCells - 1) / 2.0;
    // The amount of dust depends on the ground's crater weight only on the example trail, which is clean from
    // the start. This weight is by far the slowest value to calculate, but it hardly changes within half a
    // metre. So each quarter of a tile has only one.
    std::optional<float> craters[2][2];
    for (int row = 0; row < Blocks; row++) {
        for (int column = 0; column < Blocks; column++) {
            DVec3 onCube =
                chunk.CubePoint(left + column * BlockCells + middle, bottom + row * BlockCells + middle);
            double length = Length(onCube);
            Vec3 direction(onCube / length);
            auto crater = [&] {
                std::optional<float>& known = craters[row * 2 / Blocks][column * 2 / Blocks];
                if (!known) {
                    GroundWeights weights;
                    terrain.Sample(direction, weights);
                    known = weights.crater;
                }
                return *known;
            };
            float amount =
                VaelDustLayer::Amount(direction, settings, FunctionRef<float()>(crater), &amountNoise);
            float metres = VaelDustLayer::FullThickness(direction, settings, &thicknessNoise);
            // A cell's area on the moon shrinks with the third power of its distance from the cube's centre.
            double litres = side * side / (length * length * length) * amount * metres * 1000;
            tile.kilograms[row][column] = float(litres * settings.dustKilogramsPerLitre);
        }
    }
}

void GroundDust::Cover(const ChunkCells& chunk, int left, int bottom, Tile& tile) const {
    const VaelScatterField& rocks = terrain.scatter;
    constexpr int Middle = TileCells / 2;
    Vec3 centre = chunk.Direction(left + Middle, bottom + Middle);
    float halfTile = Distance(centre, chunk.Direction(left, bottom)) * chunk.Radius() * 1.5f;

    std::vector<VaelScatterField::Rock> boulders;
    int face = CubeFaceOf(centre);
    Vec2 place = CubePlace(centre, face);
    float cellMetres = rocks.CellMetresAtCentre(VaelScatterField::Boulder) / (1 + Dot(place, place));
    float reach =
        (VaelScatterField::MaxBoulderWidth * VaelScatterField::FootprintShare + halfTile) / cellMetres;
    Vec2 cell = (place + 1.0f) / 2.0f * float(rocks.CellsPerFace(VaelScatterField::Boulder));
    for (int y = FloorToInt(cell.y - reach); y <= FloorToInt(cell.y + reach); y++) {
        for (int x = FloorToInt(cell.x - reach); x <= FloorToInt(cell.x + reach); x++) {
            auto rock = rocks.TryRock(VaelScatterField::Boulder, face, x, y);
            if (!rock) continue;
            float covered = rock->width * VaelScatterField::FootprintShare;
            if (Distance(rock->direction, centre) * chunk.Radius() < covered + halfTile)
                boulders.push_back(*rock);
        }
    }
    bool foundation = false;
    for (int y = 0; y <= TileCells; y += BlockCells) {
        for (int x = 0; x <= TileCells; x += BlockCells)
            foundation |= terrain.InDustFreeHex(chunk.Direction(left + x, bottom + y));
    }
    tile.open = boulders.empty() && !foundation;
    if (tile.open) return;

    for (int y = 0; y < TileCells; y++) {
        for (int x = 0; x < TileCells; x++) {
            Vec3 direction = chunk.Direction(left + x, bottom + y);
            bool bare = foundation && terrain.InDustFreeHex(direction);
            for (const auto& rock : boulders)
                bare |= Distance(rock.direction, direction) * chunk.Radius() <=
                        rock.width * VaelScatterField::FootprintShare;
            if (!bare) continue;
            tile.bare[y] |= 1u << x;
            if (!onApron(direction)) tile.fixed[y] |= 1u << x;
        }
    }
}
