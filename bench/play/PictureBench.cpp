// What a whole frame of the game takes with the settings for software rendering, at 1280 × 720.
#include "GameParts.h"
#include "engine/Engine.h"
#include "engine/core/Application.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/scene/Scenes.h"
#include "programs/picture/Script.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>
#include <filesystem>
#include <iterator>
#include <sstream>
#include <unistd.h>

using namespace engine;

namespace {

double ProcessorMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

constexpr int Budget = 100'000; // the most triangles that a usual frame may have, in all passes

/// Measures the view that `picture SCENE --plain STEPS` shows.
void View(benchmark::State& state, const char* scene, const char* steps, int mostTriangles = Budget) {
    Graphics::Stop(); // other benchmarks may have left a window
    Window::Close();
    static char name[] = "vael-bench";
    static char* arguments[] = {name, nullptr};
    Platform::FillFacts(1, arguments);
    auto saves = std::filesystem::temp_directory_path() / ("vael-bench-" + std::to_string(getpid()));
    Application::Facts().dataFolder = saves;
    StartEngine(::GameParts(), {.sound = false, .offscreen = true, .width = 1280, .height = 720});
    GraphicsSettings settings = GraphicsSettings::Plain();
    settings.antiAliasing = AntiAliasing::Fast; // as the game sets it for software rendering
    SetGraphicsSettings(settings);
    Scenes::LoadNow(scene);
    std::istringstream words(steps);
    Script script({std::istream_iterator<std::string>(words), {}});
    while (!script.Ended()) script.Step();
    script.Frames(10, true);

    std::vector<int> triangles;
    double before = ProcessorMilliseconds();
    for (auto _ : state) {
        script.Frames(1, true);
        triangles.push_back(Graphics::LastFrame().triangles);
    }
    state.counters["processor ms"] = (ProcessorMilliseconds() - before) / double(state.iterations());
    // Some frames also draw a farther shadow map, so the median counts as a usual frame.
    std::ranges::sort(triangles);
    int usual = triangles[triangles.size() / 2];
    state.counters["triangles"] = usual;
    state.counters["most triangles"] = triangles.back();
    if (usual > mostTriangles) state.SkipWithError("a usual frame has too many triangles");
    StopEngine();
    std::filesystem::remove_all(saves);
}

void SpawnByDay(benchmark::State& state) {
    View(state, "Gallery/Moon", "ready fly 0 1 0 1.7 look 180 -5 day 0.93 frames 10");
}
BENCHMARK(SpawnByDay)->Unit(benchmark::kMillisecond)->Iterations(60);

void Hall(benchmark::State& state) { View(state, "VaelPrototype", "ready frames 100"); }
BENCHMARK(Hall)->Unit(benchmark::kMillisecond)->Iterations(60);

void StationByNight(benchmark::State& state) { View(state, "VaelPrototype", "ready travel 1 frames 100"); }
BENCHMARK(StationByNight)->Unit(benchmark::kMillisecond)->Iterations(60);

void StationByDay(benchmark::State& state) {
    View(state, "VaelPrototype", "ready travel 1 frames 100 day 0.5 frames 60");
}
BENCHMARK(StationByDay)->Unit(benchmark::kMillisecond)->Iterations(60);

/// Twenty rooms and as many open decks on piers up a hillside, with machines and a swept path in front of
/// them.
void BaseByDay(benchmark::State& state) {
    View(state, "VaelPrototype",
         "ready walk 0.03 1 0.03 0 -4 day 0.8 base 0 30 5 8 machines -14 16 sweep 0 1 0 24 3 frames 400",
         Budget + 15'000); // 10,000 for the piers, the rest for capsules, whose number varies
}
BENCHMARK(BaseByDay)->Unit(benchmark::kMillisecond)->Iterations(60);

} // namespace
