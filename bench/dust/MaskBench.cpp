#include "rules/tools/VaelToolFootprint.h"
#include "world/dust/brush/ToolBrush.h"

#include <benchmark/benchmark.h>
#include <cstring>
#include <malloc.h>

namespace {

constexpr float Radius = 2000;
const ChunkCells Chunk({4, 4, 4}, 8, Radius);

/// Returns the footprint of a straight stroke that is about as long and as wide as `metres`.
VaelToolFootprint Stroke(float metres) {
    Vec3 from = Chunk.Direction(2200, 2180), to = Normalize(from + Vec3(0.3f, 0.9f, 0) * (metres / Radius));
    return VaelToolFootprint(from, to, Vec3(0.9f, -0.3f, 0), Vec3(0.9f, -0.3f, 0), metres, 0.3f, Radius);
}

void CleanStroke(benchmark::State& state) {
    mallopt(M_TRIM_THRESHOLD, 1 << 30); // lets each mask reuse the memory of the last one, as in a long game
    VaelToolFootprint footprint = Stroke(float(state.range(1)));
    int64_t cells = 0;
    double now = 0;
    std::unique_ptr<VaelCleanMask> mask;
    for (auto _ : state) {
        state.PauseTiming();
        mask = std::make_unique<VaelCleanMask>();
        mask->PrepareAnimation(now += 1, 0.42f);
        VaelCleanMask::Brush touch{.cells = {2200, 2200, 2200, 2200}};
        touch.remaining = [](VaelCleanMask::Run, uint8_t* remaining) { *remaining = 254; };
        touch.fades = state.range(0);
        mask->Paint(touch);
        state.ResumeTiming();

        ToolBrush tool(Chunk, footprint, 0.035f);
        VaelCleanMask::Brush brush{.cells = tool.Cells()};
        brush.remaining = [&](VaelCleanMask::Run run, uint8_t* remaining) { tool.Lower(run, remaining); };
        brush.fades = state.range(0);
        cells += mask->Paint(brush);
    }
    state.counters["cells"] = double(cells) / double(state.iterations());
    state.counters["cells/us"] = benchmark::Counter(double(cells) / 1e6, benchmark::Counter::kIsRate);
}
BENCHMARK(CleanStroke)->ArgNames({"fades", "metres"})->ArgsProduct({{0, 1}, {2, 12}});

/// For comparison: fills cells in two plain arrays, as large as the two layers of a mask's page.
void FillMemory(benchmark::State& state) {
    DustPage data, raw;
    constexpr int Cells = 3800;
    for (auto _ : state) {
        std::memset(data.data(), 0, Cells);
        std::memset(raw.data(), 0, Cells);
        benchmark::DoNotOptimize(data.data());
        benchmark::DoNotOptimize(raw.data());
        benchmark::ClobberMemory();
    }
    state.counters["cells/us"] =
        benchmark::Counter(Cells * double(state.iterations()) / 1e6, benchmark::Counter::kIsRate);
}
BENCHMARK(FillMemory);

} // namespace
