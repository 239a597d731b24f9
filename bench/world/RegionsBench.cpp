#include "engine/maths/Random.h"
#include "rules/regions/VaelRegions.h"
#include <benchmark/benchmark.h>

namespace {

const VaelRegions& Moon() {
    static const VaelRegions regions(2000, 25, {});
    return regions;
}

void BuildRegions(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(VaelRegions(2000, 25, {}).Count());
}

/// Looks up all directions in turn. The counter "time" is the time for a single one.
template <class F> void LookUp(benchmark::State& state, const std::vector<Vec3>& directions, F find) {
    for (auto _ : state) {
        for (Vec3 direction : directions) benchmark::DoNotOptimize(find(direction));
    }
    state.counters["time"] = benchmark::Counter(double(state.iterations() * directions.size()),
                                                benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

/// Returns directions along a straight path through many regions, 1 to 3 cm apart on the ground, like the
/// cells that a brush sweeps.
std::vector<Vec3> Stroke() {
    std::vector<Vec3> cells;
    for (int i = 0; i < 65536; i++)
        cells.push_back(Normalize(Vec3(0.3f + float(i) * 0.03f / 2000, 0.8f, 0.5f)));
    return cells;
}

void FindAnywhere(benchmark::State& state) {
    std::vector<Vec3> directions;
    for (int i = 0; i < 65536; i++) directions.push_back(random::OnUnitSphere());
    LookUp(state, directions, [&moon = Moon()](Vec3 direction) { return moon.Find(direction); });
}

void FindAlongStroke(benchmark::State& state) {
    LookUp(state, Stroke(), [&moon = Moon()](Vec3 direction) { return moon.Find(direction); });
}

void NearestAlongStroke(benchmark::State& state) {
    int region = 0;
    LookUp(state, Stroke(),
           [&, &moon = Moon()](Vec3 direction) { return region = moon.Nearest(direction, region); });
}

BENCHMARK(BuildRegions)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(FindAnywhere);
BENCHMARK(FindAlongStroke);
BENCHMARK(NearestAlongStroke);

} // namespace
