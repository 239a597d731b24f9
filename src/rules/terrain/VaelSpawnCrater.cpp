#include "rules/terrain/VaelSpawnCrater.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/TerrainNoise.h"
#include "rules/terrain/VaelLandforms.h"

namespace {

constexpr float LipWidth = 18; // metres from the flat floor of the base to the ground of the valley

float Square(float x) { return x * x; }
float Cube(float x) { return x * x * x; }

} // namespace

VaelSpawnCrater::VaelSpawnCrater(const VaelSettings& settings, Vec3 noiseOffset, SeededRandom& random,
                                 float reference)
    : settings(settings), offset(noiseOffset), reference(reference),
      floorRadius(std::max(settings.spawnCraterFloorRadius, SmallestFloor)),
      reserve(VaelLandforms::SpawnReserve(settings)),
      reserveCosine(settings.spawnCraterEnabled
                        ? std::max(0.0f, sphere::Cos(std::min(reserve / settings.radius, Pi)))
                        : 2) {
    for (size_t i = 0; i < mounds.size(); i++) {
        float turn = random.NextFloat(), size = random.NextFloat(), place = random.NextFloat();
        float azimuth = 0.35f * turn + 2 * Pi * float(i) / float(mounds.size()) + 0.12f;
        float radius = Lerp(6.0f, 12.0f, size);
        float nearest = settings.spawnCraterFloorRadius + LipWidth + 12 + radius;
        float farthest = settings.spawnValleyRadius - 0.6f * settings.spawnValleyWallWidth - radius;
        float distance = Lerp(nearest, std::max(nearest, farthest), place);
        mounds[i] = {sphere::Cos(azimuth) * distance, sphere::Sin(azimuth) * distance, radius,
                     (i % 3 == 0 ? -0.14f : 0.32f) * radius};
    }
}

/// How much of a summit the wall carries in a direction, 0 to 1.
float VaelSpawnCrater::ValleySummits(float azimuth) const {
    float phase = float(settings.seed % 997) * 0.0063f;
    float two = Cube(0.5f * sphere::Cos(2 * azimuth + phase) + 0.5f);
    float three = 0.85f * Square(Square(0.5f * sphere::Sin(3 * azimuth - 1.3f * phase) + 0.5f));
    float five = 0.5f * sphere::Cos(5 * azimuth + 2.1f * phase) + 0.5f;
    five = 0.6f * Square(Square(five)) * five;
    return std::min(1.0f, 1.1f * std::max({two, three, five}));
}

float VaelSpawnCrater::ValleyPass(float azimuth) const {
    float away = std::abs(WrapDegrees(settings.spawnValleyPassAzimuth - azimuth * RadiansToDegrees));
    return 1 - Smoothstep((away - settings.spawnValleyPassWidth / 2) / 30);
}

VaelSpawnCrater::Wall VaelSpawnCrater::ValleyWall(float azimuth) const {
    const VaelSettings& s = settings;
    float x = sphere::Cos(azimuth), z = sphere::Sin(azimuth);
    float summits = ValleySummits(azimuth), pass = ValleyPass(azimuth),
          peaks = summits * (1 - pass) * s.spawnValleyPeakHeight;
    float bend = TerrainNoise::At(x * 1.7f + 1.3f * offset.x, z * 1.7f + 1.3f * offset.y, 1.3f * offset.z,
                                  s.seed + 83);
    float uneven = TerrainNoise::At(x * 2.3f + offset.x, z * 2.3f + offset.y, offset.z, s.seed + 81);

    Wall wall;
    wall.pass = pass;
    // Where there are summits, the wall stands farther out.
    wall.crest = s.spawnValleyRadius * (1 + (bend - 0.5f) * 0.14f) + 0.6f * peaks;
    wall.inner = wall.crest - s.spawnValleyWallWidth - 0.9f * peaks;
    wall.outer = wall.crest + s.spawnValleyOuterWidth;
    float height = s.spawnValleyRimHeight * (0.5f * uneven + 0.75f) + s.spawnValleyPeakHeight * summits;
    wall.crestHeight = Lerp(height, 3 - s.spawnCraterDepth, pass); // the pass lies 3 m above the floor
    return wall;
}

float VaelSpawnCrater::SpawnValley(Vec3 d, float foundation, float craters, GroundWeights& weights) const {
    float natural = foundation + craters;
    if (d.y <= reserveCosine) return natural;
    float arc = sphere::FromPole(d) * settings.radius;
    float azimuth = float(exact::Atan2(d.z, d.x));
    Wall wall = ValleyWall(azimuth);
    if (arc >= wall.outer) return natural;

    float depth = settings.spawnCraterDepth;
    // The floor is a plane, not a piece of the ball.
    float flat = (settings.radius - depth) / std::max(d.y, 0.01f) - settings.radius;
    if (arc <= floorRadius) {
        weights.crater = weights.rim = 0;
        return flat;
    }
    float ground = -depth + (foundation - reference) * settings.spawnValleyRoughness + craters;
    if (arc <= floorRadius + LipWidth) {
        float t = Smoothstep((arc - floorRadius) / LipWidth);
        weights.crater *= t;
        weights.rim *= t;
        return Lerp(flat, ground, t);
    }
    if (arc <= wall.inner) return ground;
    if (arc <= wall.crest) return WallHeight(d, arc, azimuth, wall, ground, weights);

    float t = Smoothstep((arc - wall.crest) / (wall.outer - wall.crest));
    weights.crater *= t;
    weights.rim = std::max(t * weights.rim, (1 - wall.pass) * (1 - t));
    return Lerp(wall.crestHeight, natural, t);
}

/// The height on the inner side of the wall, whose flanks are rough.
float VaelSpawnCrater::WallHeight(Vec3 d, float arc, float azimuth, const Wall& wall, float ground,
                                  GroundWeights& weights) const {
    float up = (arc - wall.inner) / (wall.crest - wall.inner), t = Smoothstep(up);
    float flank = (1 - wall.pass) * sphere::Sin(up * Pi);
    float ribs = TerrainNoise::At(sphere::Cos(azimuth) * 5 + offset.x, sphere::Sin(azimuth) * 5 + offset.y,
                                  arc / 70 + offset.z, settings.seed + 79);
    float grain = TerrainNoise::At(d * settings.radius / 60.0f + offset, settings.seed + 73);
    float rough = 0.12f * (1 - std::abs(2 * ribs - 1) - 0.55f) + 0.1f * (grain - 0.5f);
    weights.crater = std::max((1 - t) * weights.crater, 0.35f * flank);
    weights.rim = std::max((1 - t) * weights.rim, (1 - wall.pass) * t * t);
    return Lerp(ground, wall.crestHeight, t) + flank * std::max(0.0f, wall.crestHeight - ground) * rough;
}

void VaelSpawnCrater::FadePlains(Vec3 d, GroundWeights& weights) const {
    if (d.y <= reserveCosine) return;
    float floor = settings.spawnCraterFloorRadius;
    float share = Clamp01((sphere::FromPole(d) * settings.radius - floor) / (reserve - floor));
    weights.talus *= share;
    weights.mare *= share;
}

float VaelSpawnCrater::ApronHeight(Vec3 d, GroundWeights& weights) const {
    if (!settings.spawnCraterEnabled || settings.landscapeVariety <= 0 || d.y <= 0.99f) return 0;
    float height = 0;
    for (const Mound& mound : mounds) {
        float reach = (Square(d.x * settings.radius - mound.x) + Square(d.z * settings.radius - mound.z)) /
                      Square(mound.radius);
        if (reach >= 1) continue;
        float share = Cube(1 - reach);
        float& weight = mound.height < 0 ? weights.crater : weights.rim;
        weight = std::max(weight, mound.height < 0 ? 0.85f * share : share);
        height += share * mound.height * settings.landscapeVariety;
    }
    return height;
}
