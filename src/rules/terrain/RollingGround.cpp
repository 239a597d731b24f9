#include "rules/terrain/RollingGround.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/TerrainNoise.h"

namespace {

Vec3 DrawOffset(SeededRandom& random) {
    float x = random.NextFloat(), y = random.NextFloat(), z = random.NextFloat();
    return Vec3(x, y, z) * 500.0f;
}

} // namespace

RollingGround::RollingGround(const VaelSettings& settings, SeededRandom& random)
    : settings(settings), offset(DrawOffset(random)),
      slopeFactor(std::min(1.0f, float(exact::Tan(settings.slopeLimit * DegreesToRadians)) / 0.65f)) {}

float RollingGround::BaseHeight(Vec3 p, float mare) const {
    // The noises, named after the size of their hills in metres
    enum { N440, N150, N65, N34, N680, N340, N17, Count };
    static constexpr struct {
        float size;
        int32_t seed;
    } Layers[Count] = {{440, 0}, {150, 1}, {65, 2}, {34, 3}, {680, 19}, {340, 27}, {17, 5}};
    TerrainNoise::Batch batch;
    for (int i = 0; i < Count; i++) batch.Set(i, p / Layers[i].size + offset, settings.seed + Layers[i].seed);
    batch.Set(Count, p, 0); // not used, but a batch always works out eight noises
    float noise[TerrainNoise::Batch::Size];
    TerrainNoise::At(batch, noise);
    auto hills = [&](int i) { return noise[i] - 0.5f; };

    float ridge = 0;
    if (!settings.spawnCraterEnabled) {
        // A round hill, 105 m from the pole. Its top is level within 14 m of the middle, and its slopes end
        // 155 m farther out.
        Vec3 centre = Normalize(Vec3(0, settings.radius, -105)) * settings.radius;
        ridge = (1 - Smoothstep((Distance(p, centre) - 14) / 155)) * settings.spawnRidgeHeight;
    }
    // 0 round the pole, where there are no hills; 1 from 80 m farther out
    float clearing = Smoothstep((Distance(p, Vec3(0, settings.radius, 0)) - settings.spawnClearRadius) / 80);

    // Where `broken` is 1, the ground is more rugged, with crests where the noise of 340 m is near 0.5.
    float plain = Clamp01(mare), broken = Smoothstep((noise[N680] - 0.32f) / 0.38f);
    float crests = sphere::Sin(noise[N340] * Pi);
    crests *= crests;
    crests *= crests;
    float variety = 0.4f * hills(N440) + 0.15f * hills(N150) +
                    (0.18f + 0.82f * broken) * (0.08f * hills(N65) + 0.52f * (crests - 0.55f));
    float rolling = (1 - 0.3f * plain) * (0.65f * hills(N440) + 0.38f * hills(N150)) +
                    (1 - 0.55f * plain) *
                        (0.07f * hills(N65) + 0.016f * hills(N34) + settings.landscapeVariety * variety);
    float sunken = settings.landformScale * -7 * mare * Clamp(settings.radius / 2000, 0.35f, 2.0f);
    float detail = (1 - 0.6f * mare) * 0.7f * hills(N17);
    return ridge + slopeFactor * clearing * rolling * settings.terrainHeight + clearing * (detail + sunken);
}
