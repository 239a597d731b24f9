#include "TestMoon.h"
#include "engine/core/Log.h"

#include <benchmark/benchmark.h>

namespace {

/// From nothing to a ready world, its regions included. `taskset -c 0 vael-bench --benchmark_filter=WorldStart` shows what
/// one core needs for it.
void WorldStart(benchmark::State& state) {
    LogCapture quiet;
    TestMoon::StartGame();
    VaelSettings settings;
    for (auto _ : state) {
        settings.regionDiameter += 0.001f; // a finished grid is kept, but only for the same width
        SceneObject& object = SceneObject::CreateInactive("world");
        VaelWorld& world = object.Add<VaelWorld>(settings);
        SceneObject& observer = SceneObject::Create("observer", &object);
        observer.SetPosition({0, 2000, 0});
        world.ground.AddObserver(observer);
        world.ground.StartNow();
        state.PauseTiming();
        object.DestroyNow();
        state.ResumeTiming();
    }
}
BENCHMARK(WorldStart)->Unit(benchmark::kMillisecond)->UseRealTime();

/// A frame of the ready world in which nobody does anything.
void WorldIdleFrame(benchmark::State& state) {
    LogCapture quiet;
    TestMoon moon;
    TestMoon::Frames(600); // until all detail is there
    for (auto _ : state) TestMoon::Frames(1);
}
BENCHMARK(WorldIdleFrame)->Unit(benchmark::kMicrosecond);

} // namespace
