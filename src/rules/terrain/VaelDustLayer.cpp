#include "rules/terrain/VaelDustLayer.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"

namespace {

// The example trail only lies on ground that is farther north of the equator's plane than this, in metres.
constexpr float TrailNorth = 100;

/// How much of the dust the example trail takes, 0 to 1: a winding trail along z by the spawn, a branch and a
/// clearing.
float TrailAt(Vec3 p, int32_t seed) {
    float x = p.x, z = p.z;
    if (z < -65 || z > 330 || std::abs(x) > 230) return 0; // beyond its farthest edge
    float fromSpawn = z + 22;
    float waver = 9 * sphere::Sin(0.037f * fromSpawn) + 15 * sphere::Sin(0.011f * fromSpawn);
    float halfWidth = 3 * sphere::Sin(0.043f * z) + 4.5f + 12.5f * Smoothstep(fromSpawn / 172);
    float besideTrail = std::abs(x - waver);
    float besideBranch = std::abs(x - 0.82f * (z - 45) - 12 + 13 * sphere::Sin(-0.021f * z));
    float fromClearing = std::sqrt(x * x + fromSpawn * fromSpawn);
    // Most places are so far from the trail that no noise needs to be worked out: it moves the trail's edges
    // by at most `MostRagged` metres.
    constexpr float MostRagged = 5.3f;
    if (besideTrail > halfWidth + 0.45f + MostRagged && besideBranch > 12.5f + MostRagged &&
        fromClearing > 7 + MostRagged)
        return 0;

    auto noise = [&](float scale) { return TerrainNoise::At(p * scale, seed) - 0.5f; };
    float ragged = 1.6f * noise(1.1f) + 4 * noise(0.24f) + 5 * noise(0.07f);
    float trail = (1 - Smoothstep((z - 290) / 40)) * Smoothstep((z + 65) / 20) *
                  (1 - VaelDustLayer::Smooth(halfWidth, halfWidth + 0.45f, besideTrail + ragged));
    float branch = (1 - Smoothstep((z - 238) / 22)) * Smoothstep((z - 45) / 20) *
                   (1 - Smoothstep(2 * (besideBranch + ragged - 12)));
    float clearing = 1 - Smoothstep(fromClearing + ragged - 6);
    return std::max({trail, branch, clearing});
}

} // namespace

float VaelDustLayer::Smooth(float a, float b, float x) { return a == b ? 0 : Smoothstep((x - a) / (b - a)); }

float VaelDustLayer::Amount(Vec3 direction, const VaelSettings& settings, float crater,
                            TerrainNoise::Cell* cell) {
    return Amount(
        direction, settings, [&] { return crater; }, cell);
}

float VaelDustLayer::Amount(Vec3 direction, const VaelSettings& settings, FunctionRef<float()> crater,
                            TerrainNoise::Cell* cell) {
    if (settings.dustCoverage <= 0 || settings.dustDensity <= 0) return 0;
    Vec3 p = Normalize(direction) * settings.radius;
    float amount = 1;
    if (settings.dustCoverage < 1) {
        float noise = TerrainNoise::At(p / std::max(settings.dustPatchSize, 2.0f), settings.seed + 31, cell);
        float bare = 1 - settings.dustCoverage;
        amount = Smooth(bare, bare + 0.15f, noise);
    }
    if (amount > 0 && settings.showExampleCleanTrail && p.y > TrailNorth) {
        float trail = TrailAt(p, settings.seed);
        if (trail > 0) amount *= 1 - (1 - Smoothstep((crater() - 0.03f) / 0.27f)) * trail;
    }
    return Clamp01(amount * settings.dustDensity);
}

float VaelDustLayer::FullThickness(Vec3 direction, const VaelSettings& settings, TerrainNoise::Cell* cell) {
    float low = Clamp(settings.dustThicknessMin, 0.01f, 0.2f),
          high = Clamp(settings.dustThicknessMax, low, 0.2f);
    if (low == high) return low;
    Vec3 p = Normalize(direction) * (settings.radius / 7);
    return low + (high - low) * TerrainNoise::At(p, settings.seed + 709, cell);
}
