#include "TestMoon.h"
#include "dust/masks/WorldDust.h"
#include "dust/strokes/WorldStrokes.h"
#include "engine/core/Log.h"
#include "tools/inventory/WorldInventories.h"
#include "world/ground/WorldChunk.h"

#include <benchmark/benchmark.h>

namespace {

constexpr float Radius = 2000;

/// Sixteen players side by side, each dragging a head of this width over new ground at 5 m/s.
void SixteenPlayers(benchmark::State& state) {
    LogCapture quiet;
    TestMoon moon;
    float width = float(state.range(0)) / 10, step = 5.0f / 60;
    double cells = 0, worst = 0, kilograms = 0;
    int frame = 0, waiting = 0;
    for (auto _ : state) {
        state.PauseTiming();
        for (int player = 0; player < 16; player++) {
            float east = (float(player) - 8) * (width + 1), north = 60 + float(frame % 6000) * step;
            auto at = [&](float metres) { return Normalize(Vec3(east, Radius, metres)) * Radius; };
            ToolStroke stroke;
            stroke.source = player;
            stroke.inventory = Format("player {}.{}", player, frame / 300);
            stroke.shape = {at(north), at(north + step), Right, Right, Forward, width, 0.3f, 1, 0.035f};
            stroke.cleaned = [&](int changed, double taken) { cells += changed, kilograms += taken; };
            moon->strokes.Queue(stroke);
        }
        frame++;
        Time::BeginFrame(1.0 / 60);
        state.ResumeTiming();
        moon->strokes.Process(false);
        worst = std::max(worst, double(moon->strokes.LastMilliseconds()));
        waiting = std::max(waiting, moon->strokes.Waiting());
    }
    state.counters["cells/us"] = benchmark::Counter(cells / 1e6, benchmark::Counter::kIsRate);
    state.counters["worst ms"] = worst;
    state.counters["most waiting"] = waiting;
    state.counters["kg"] = kilograms;
    moon->strokes.Process(true);
}
BENCHMARK(SixteenPlayers)
    ->ArgName("decimetres")
    ->Arg(5)
    ->Arg(30)
    ->Arg(80)
    ->Iterations(1200)
    ->Unit(benchmark::kMillisecond);

} // namespace
