#include "TestMoon.h"
#include "engine/core/Log.h"

#include <benchmark/benchmark.h>
#include <ctime>
#include <unistd.h>

namespace {

/// Starts a world from nothing until it is ready, including its regions. `taskset -c 0 vael-bench
/// --benchmark_filter=WorldStart` shows how long a single core needs.
void WorldStart(benchmark::State& state) {
    LogCapture quiet;
    TestMoon::StartGame();
    VaelSettings settings{.persistCleaning = false};
    for (auto _ : state) {
        settings.regionDiameter += 0.001f; // so that the finished region grid of the last world isn't reused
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

/// A frame of a ready world in which nobody does anything.
void WorldIdleFrame(benchmark::State& state) {
    LogCapture quiet;
    TestMoon moon;
    TestMoon::Frames(600); // time for the workers to add detail to the ground near the observer
    for (auto _ : state) TestMoon::Frames(1);
}
BENCHMARK(WorldIdleFrame)->Unit(benchmark::kMicrosecond);

double OwnMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

/// Flies half round the moon at 200 m/s, and waits 3 ms after each frame, so that the workers can keep up.
/// "worst" is the longest frame, in milliseconds of the main thread's own work, whatever else the computer is
/// doing.
void WorldFlight(benchmark::State& state) {
    LogCapture quiet;
    TestMoon moon;
    DVec3 home = moon.Observer().ExactPosition();
    double angle = 0, worst = 0;
    for (auto _ : state) {
        angle += 200.0 / 60 / 2000;
        moon.Observer().SetPosition(DVec3(std::sin(angle), std::cos(angle), 0) * 2010.0);
        double before = OwnMilliseconds();
        TestMoon::Frames(1);
        worst = std::max(worst, OwnMilliseconds() - before);
        state.PauseTiming();
        usleep(3000);
        state.ResumeTiming();
    }
    state.counters["worst"] = worst;
    state.counters["near chunks"] = moon->ground.DetailedChunks();
    moon.Observer().SetPosition(home);
}
BENCHMARK(WorldFlight)->Unit(benchmark::kMicrosecond)->Iterations(1885);

} // namespace
