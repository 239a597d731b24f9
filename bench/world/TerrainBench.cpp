#include "rules/places/ChunkGrid.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/VaelTerrain.h"

#include <benchmark/benchmark.h>

namespace {

const VaelTerrain& Moon() {
    static const VaelTerrain terrain{VaelSettings()};
    return terrain;
}

/// Returns the places of 100 walks, all over the moon or round the spawn point. The steps of a walk are 8 m
/// long, about as far as the vertices of a near chunk's mesh are apart.
std::vector<Vec3> Places(bool atSpawn) {
    std::vector<Vec3> places;
    SeededRandom random(1);
    for (int walk = 0; walk < 100; walk++) {
        Vec3 at = sphere::RandomDirection(random);
        if (atSpawn) at = Normalize(Vec3(at.x * 0.15f, 1, at.z * 0.15f));
        Vec3 heading = sphere::Heading(at, random.NextFloat() * 2 * Pi);
        for (int step = 0; step < 49; step++)
            places.push_back(sphere::Travel(at, heading, float(step) * 8 / 2000));
    }
    return places;
}

template <class Ask> void Run(benchmark::State& state, bool atSpawn, Ask&& ask) {
    const VaelTerrain& terrain = Moon();
    std::vector<Vec3> places = Places(atSpawn);
    size_t i = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(ask(terrain, places[i]));
        if (++i == places.size()) i = 0;
    }
}

void TerrainHeight(benchmark::State& state) {
    Run(state, state.range(0), [](const VaelTerrain& terrain, Vec3 d) { return terrain.Height(d); });
}
BENCHMARK(TerrainHeight)->ArgName("spawn")->Arg(0)->Arg(1);

void TerrainSurfacePoint(benchmark::State& state) {
    Run(state, state.range(0), [](const VaelTerrain& terrain, Vec3 d) { return terrain.SurfacePoint(d).x; });
}
BENCHMARK(TerrainSurfacePoint)->ArgName("spawn")->Arg(0)->Arg(1);

/// Asks for dust as a brush does: at places a few centimetres apart, and with a `NoiseCell`, which saves time
/// for neighbouring places. One run is on the clean example trail, the other beside it.
void TerrainDust(benchmark::State& state) {
    const VaelTerrain& terrain = Moon();
    VaelTerrain::NoiseCell cell;
    Vec3 start = Normalize(Vec3(state.range(0) ? 0.02f : -0.02f, 1, 0.03f));
    int i = 0;
    for (auto _ : state) {
        Vec3 d = start + Vec3(float(i % 64), 0, float(i / 64)) * (0.03f / 2000);
        benchmark::DoNotOptimize(terrain.Dust(d, &cell));
        i = (i + 1) % 4096;
    }
}
BENCHMARK(TerrainDust)->ArgName("trail")->Arg(0)->Arg(1);

/// Computes the vertices of every chunk's coarse mesh, on all cores, as a starting world needs them.
void TerrainAllFarChunks(benchmark::State& state) {
    const VaelTerrain& terrain = Moon();
    ChunkGrid grid{terrain.settings.chunksPerFace};
    int cells = terrain.settings.coarseResolution;
    for (auto _ : state) {
        ParallelFor(size_t(grid.Count()), [&](size_t chunk) {
            for (int y = 0; y <= cells; y++)
                for (int x = 0; x <= cells; x++)
                    benchmark::DoNotOptimize(terrain.SurfacePoint(grid.Direction(
                        grid.Address(int(chunk)), float(x) / float(cells), float(y) / float(cells))));
        });
    }
}
BENCHMARK(TerrainAllFarChunks)->Unit(benchmark::kMillisecond)->UseRealTime();

void TerrainConstruction(benchmark::State& state) {
    for (auto _ : state) VaelTerrain terrain{VaelSettings()};
}
BENCHMARK(TerrainConstruction)->Unit(benchmark::kMillisecond)->UseRealTime();

void LandformsConstruction(benchmark::State& state) {
    VaelSettings settings;
    for (auto _ : state) VaelLandforms landforms(settings);
}
BENCHMARK(LandformsConstruction)->Unit(benchmark::kMillisecond);

} // namespace
