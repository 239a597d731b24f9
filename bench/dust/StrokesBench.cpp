#include "TestMoon.h"
#include "engine/core/Log.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/ground/WorldChunk.h"
#include "world/tools/WorldInventories.h"

#include <benchmark/benchmark.h>
#include <ctime>

namespace {

constexpr float Radius = 2000;

/// Returns how long this thread has used a processor so far: other programs on the computer don't count.
double WorkedMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

/// Lets players, side by side, each drag a tool's head over untouched ground at 5 m/s.
void DraggedHeads(benchmark::State& state) {
    static float west = -170; // metres east of the pole from which the ground is still untouched
    LogCapture quiet;
    TestMoon moon;
    int players = int(state.range(0));
    float width = float(state.range(1)) / 10, step = 5.0f / 60;
    double cells = 0, worst = 0, kilograms = 0;
    int frame = 0, waiting = 0;
    for (auto _ : state) {
        state.PauseTiming();
        for (int player = 0; player < players; player++) {
            float east = west + (float(player) + 0.5f) * (width + 1), south = 80 + float(frame) * step;
            auto at = [&](float metres) { return Normalize(Vec3(east, Radius, -metres)) * Radius; };
            ToolStroke stroke;
            stroke.source = player;
            stroke.inventory = PlayerId(Format("player {}", player));
            moon->inventories.SetTrialEquipment(stroke.inventory, 1e6, 0); // never full
            stroke.shape = {at(south), at(south + step), Right, Right, -Forward, width, 0.3f, 1, 0.035f};
            stroke.cleaned = [&](int changed, double taken) {
                cells += changed;
                kilograms += taken;
            };
            moon->strokes.Queue(stroke);
        }
        frame++;
        Time::BeginFrame(1.0 / 60);
        state.ResumeTiming();
        double start = WorkedMilliseconds();
        moon->strokes.Process(false);
        worst = std::max(worst, WorkedMilliseconds() - start);
        waiting = std::max(waiting, moon->strokes.Waiting());
    }
    state.counters["cells/us"] = benchmark::Counter(cells / 1e6, benchmark::Counter::kIsRate);
    state.counters["worst ms"] = worst;
    state.counters["most waiting"] = waiting;
    state.counters["kg"] = kilograms;
    moon->strokes.Process(true);
    west += float(players) * (width + 1);
}
BENCHMARK(DraggedHeads)
    ->ArgNames({"players", "decimetres"})
    ->ArgsProduct({{1, 16}, {5, 20, 120}})
    ->Iterations(1200)
    ->Unit(benchmark::kMillisecond);

} // namespace
