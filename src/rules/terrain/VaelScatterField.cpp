#include "rules/terrain/VaelScatterField.h"
#include "rules/places/CubeSphere.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/TerrainNoise.h"
#include "rules/terrain/VaelTerrain.h"

namespace {

// For pebbles, stones and boulders
constexpr float CellMetres[] = {1.3f, 3.6f, 13};    // edge of a cell at the centre of a face
constexpr float Occupancy[] = {0.5f, 0.42f, 0.18f}; // share of these cells with a rock if the density is 1
constexpr float MaxDensity[] = {3, 6, 10};          // higher densities count as this
constexpr float MostTilt[] = {18, 12, 8};
constexpr float MostSink[] = {0.06f, 0.12f, 0.1f};

// Within this many metres of the pole and the stations there are no rocks. In worlds without a spawn crater,
// rocks begin this far beyond `spawnClearRadius`.
constexpr float BareRadius = 12;

uint32_t Hash(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    uint32_t h = a * 0x9E3779B1 ^ b * 0x85EBCA77 ^ c * 0xC2B2AE3D ^ d * 0x27D4EB2F;
    h = (h ^ h >> 15) * 0x2C1B3C6D;
    h = (h ^ h >> 12) * 0x297A2D39;
    return h ^ h >> 15;
}

float Unit(uint32_t hash) { return float(hash & 0xFFFFFF) / 16777216; }

float Power(float x, float y) { return float(exact::Pow(x, y)); }

float WidthOf(int layer, uint32_t key) {
    float size = Unit(Hash(key, 5, 7, 11));
    if (layer == VaelScatterField::Pebble) return Lerp(0.22f, 0.55f, Power(size, 1.4f));
    if (layer == VaelScatterField::Stone) return Lerp(0.5f, 1.35f, Power(size, 1.6f));
    bool large = Unit(Hash(key, 13, 17, 19)) < 0.06f;
    return large ? Lerp(4.2f, VaelScatterField::MaxBoulderWidth, size) : Lerp(1.35f, 4.2f, size * size);
}

} // namespace

VaelScatterField::VaelScatterField(const VaelTerrain& terrain, bool enabled)
    : terrain(terrain), seed(terrain.settings.seed), radius(terrain.settings.radius) {
    const VaelSettings& s = terrain.settings;
    for (size_t layer = 0; layer < Layers; layer++) {
        int count = RoundToInt(2 * radius / CellMetres[layer]);
        cells[layer] = count < 2 ? 1 : count;
    }
    density = {std::max(0.0f, s.pebbleDensity), std::max(0.0f, s.stoneDensity),
               std::max(0.0f, s.boulderDensity)};
    this->enabled = enabled && density[Pebble] + density[Stone] + density[Boulder] > 0;
    SeededRandom random(seed + 6007);
    float x = random.NextFloat(), y = random.NextFloat(), z = random.NextFloat();
    offset = Vec3(x, y, z) * 400.0f;
}

bool VaelScatterField::FindPlace(int layer, int face, int cellX, int cellY, Place& place) const {
    int count = CellsPerFace(layer);
    if (cellX < 0 || cellY < 0 || cellX >= count || cellY >= count || density[size_t(layer)] <= 0)
        return false;
    uint32_t key = Hash(uint32_t(cellX), uint32_t(cellY), uint32_t(face * 8 + layer), uint32_t(seed));
    float u = (float(cellX) + Unit(key)) / float(count) * 2 - 1;
    float v = (float(cellY) + Unit(Hash(key, 1, 2, 3))) / float(count) * 2 - 1;
    place = {key, u, v, 1 + u * u + v * v};
    return true;
}

float VaelScatterField::WidthAt(int layer, const Place& place) const {
    // Cells shrink towards the corners of a face, and so does the greatest width of their rocks.
    float room = 0.95f * CellMetresAtCentre(layer) / Power(place.stretch, 0.75f);
    float width = std::min(WidthOf(layer, place.key), room);
    float limit = 1 - 0.6f * width * place.stretch / radius;
    return std::abs(place.u) <= limit && std::abs(place.v) <= limit ? width : 0;
}

std::optional<VaelScatterField::Rock> VaelScatterField::TryRock(int layer, int face, int cellX,
                                                                int cellY) const {
    Place place;
    if (!enabled || !FindPlace(layer, face, cellX, cellY, place)) return {};
    auto value = [&](uint32_t a, uint32_t b, uint32_t c) { return Unit(Hash(place.key, a, b, c)); };

    float share = Occupancy[layer] * density[size_t(layer)];
    float chance = value(113, 127, 131) / (share / Power(place.stretch, 1.5f));
    // Even the highest density wouldn't give this cell a rock, so `Density` needn't be worked out.
    if (chance >= MaxDensity[layer]) return {};
    float width = WidthAt(layer, place);
    if (width <= 0) return {};
    Vec3 direction = CubeDirection(face, place.u, place.v);
    if (chance >= std::min(Density(layer, direction), 0.97f / share)) return {};

    Rock rock;
    rock.layer = layer;
    rock.variant = int(Hash(place.key, 23, 29, 31) & 0xFFFF);
    rock.direction = direction;
    rock.width = width;
    rock.heightScale =
        layer == Pebble ? Lerp(0.9f, 1.35f, value(37, 41, 43)) : Lerp(0.8f, 1.2f, value(37, 41, 43));
    rock.yaw = 360 * value(47, 53, 59);
    rock.tilt = MostTilt[layer] * value(61, 67, 71);
    rock.tiltAzimuth = 360 * value(73, 79, 83);
    rock.tint = Lerp(0.86f, 1.1f, value(89, 97, 101));
    rock.sink = MostSink[layer] * value(103, 107, 109);
    return rock;
}

/// A factor for the number of rocks on and near ground that was made for players; 1 elsewhere.
float VaelScatterField::SpawnDensity(int layer, Vec3 n) const {
    static constexpr float OnFloor[] = {0.35f, 0.12f, 0}, AtFoot[] = {0.3f, 0.8f, 0.5f},
                           OnWall[] = {0.3f, 1.2f, 2.6f};
    const VaelSettings& s = terrain.settings;
    if (!s.spawnCraterEnabled) {
        Vec3 spawn = Normalize(Vec3(0, radius, -22));
        return Distance(n * radius, spawn * radius) < s.spawnClearRadius + BareRadius ? 0 : 1;
    }
    float floor = s.spawnCraterFloorRadius;
    auto beside = [&](float away) { return layer == Boulder ? Smoothstep((away - floor) / 18) : 1; };

    float station = terrain.StationDistance(n);
    if (station < BareRadius) return 0;
    if (station < floor) return OnFloor[layer];
    if (station < floor + 18) return beside(station);

    float arc = sphere::FromPole(n) * radius;
    if (arc < BareRadius) return 0;
    if (arc < floor) return OnFloor[layer];
    if (arc < floor + 18) return 1.5f * beside(arc);
    VaelSpawnCrater::Wall wall = terrain.spawn.ValleyWall(float(exact::Atan2(n.z, n.x)));
    float width = wall.crest - wall.inner;
    float onWall = Clamp01(1 - std::abs(arc - (wall.inner + 0.55f * width)) / (0.6f * width));
    float inValley = 1 + AtFoot[layer] * (1 - Smoothstep((arc - wall.inner) / 40));
    return inValley * (1 + (1 - wall.pass) * onWall * OnWall[layer]);
}

float VaelScatterField::Density(int layer, Vec3 direction) const {
    Vec3 n = Normalize(direction), p = n * radius;
    float base = SpawnDensity(layer, n);
    if (base <= 0) return 0;

    GroundWeights weights;
    terrain.landforms.Sample(p, weights);
    float boost = terrain.craters.RockBoost(p), talus = weights.talus, mare = weights.mare;
    if (layer == Pebble) {
        float fine = TerrainNoise::At(p / 13.0f + offset * 1.3f, seed + 79);
        return base * (1 + 0.6f * boost + 0.5f * talus) * (0.5f + 0.9f * fine) * (1 - 0.45f * mare);
    }
    float coarse = TerrainNoise::At(p / 55.0f + offset, seed + 77);
    if (layer == Stone)
        return base * (0.3f + 1.3f * Smoothstep((coarse - 0.25f) * 2)) * (1 - 0.6f * mare) *
               (1 + 1.5f * boost + 1.2f * talus);
    return base * (0.15f + 1.25f * Smoothstep((coarse - 0.35f) / 0.45f)) * (1 - 0.75f * mare) *
           (1 + 3.5f * boost + 2.5f * talus);
}

bool VaelScatterField::UnderBoulder(Vec3 direction) const {
    if (!enabled || density[Boulder] <= 0) return false;
    Vec3 n = Normalize(direction);
    int face = CubeFaceOf(n);
    Vec2 place = CubePlace(n, face), cell = (place + 1.0f) / 2.0f * float(CellsPerFace(Boulder));
    // Only check those neighbouring cells whose largest boulder could reach this place.
    float reach = (1 + Dot(place, place)) * MaxBoulderWidth * FootprintShare / CellMetresAtCentre(Boulder);
    int x = FloorToInt(cell.x), y = FloorToInt(cell.y);
    int firstX = x - (cell.x - float(x) < reach), lastX = x + (cell.x - float(x) > 1 - reach);
    int firstY = y - (cell.y - float(y) < reach), lastY = y + (cell.y - float(y) > 1 - reach);
    for (int cellY = firstY; cellY <= lastY; cellY++) {
        for (int cellX = firstX; cellX <= lastX; cellX++) {
            Place boulder;
            if (!FindPlace(Boulder, face, cellX, cellY, boulder)) continue;
            float away = Distance(CubeDirection(face, boulder.u, boulder.v), n) * radius;
            if (away > FootprintShare * MaxBoulderWidth || away > FootprintShare * WidthAt(Boulder, boulder))
                continue;
            if (TryRock(Boulder, face, cellX, cellY)) return true;
        }
    }
    return false;
}
