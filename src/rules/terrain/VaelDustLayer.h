#pragma once
#include "Game.h"
#include "engine/tasks/Parallel.h"
#include "rules/terrain/TerrainNoise.h"

struct VaelSettings;

/// The dust of the untouched world: where it lies and how thick. Any thread may call these functions.
struct VaelDustLayer {
    /// The least amount that counts as dust. Less looks like bare rock, and doesn't have to be swept.
    static constexpr float Thinnest = 0.1f;

    /// How much dust lies in a direction, 0 to 1. `crater` is the ground's crater weight there: craters keep
    /// their dust where the clean example trail crosses them.
    static float Amount(Vec3 direction, const VaelSettings& settings, float crater,
                        TerrainNoise::Cell* cell = nullptr);
    /// As above, but calls `crater` only on the trail, since the weight takes far longer to work out than the
    /// rest.
    static float Amount(Vec3 direction, const VaelSettings& settings, FunctionRef<float()> crater,
                        TerrainNoise::Cell* cell = nullptr);

    /// How thick the dust is, in metres, where its amount is 1.
    static float FullThickness(Vec3 direction, const VaelSettings& settings,
                               TerrainNoise::Cell* cell = nullptr);

    /// The smoothstep of where x lies between a and b; 0 when they are equal.
    static float Smooth(float a, float b, float x);
};
