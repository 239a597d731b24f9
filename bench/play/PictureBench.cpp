// What a whole frame of the game takes where the processor draws: outside by day, in a window of 1280 × 720.
#include "GameParts.h"
#include "engine/Engine.h"
#include "engine/core/Application.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "play/dev/FreeCamera.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "play/sky/VaelSolarSystem.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

#include <filesystem>
#include <benchmark/benchmark.h>
#include <ctime>
#include <unistd.h>

using namespace engine;

namespace {

double ProcessorMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

void SpawnByDay(benchmark::State& state) {
    Graphics::Stop(); // other benchmarks may have left a window
    Window::Close();
    static char name[] = "vael-bench";
    static char* arguments[] = {name, nullptr};
    Platform::FillFacts(1, arguments);
    auto saves = std::filesystem::temp_directory_path() / ("vael-bench-" + std::to_string(getpid()));
    Application::Facts().dataFolder = saves;
    StartEngine(::GameParts(), {.sound = false, .offscreen = true, .width = 1280, .height = 720});
    GraphicsSettings settings = GraphicsSettings::Plain();
    settings.antiAliasing = AntiAliasing::Fast; // as players have it
    SetGraphicsSettings(settings);
    Scenes::LoadNow("Gallery/Moon");
    auto frames = [](int count) {
        for (int i = 0; i < count; i++) Frame::Run(1.0 / 60);
    };
    Graphics::SkipDrawCalls(true);
    for (WorldGround& ground = FindFirst<VaelWorld>()->ground; !ground.Ready(); usleep(1000)) frames(1);
    FindFirst<VaelSolarSystem>()->SetLunarTime(0.93f);
    FindFirst<FreeCamera>()->LookTo(180, -5);
    frames(60);
    for (auto& rocks = *FindFirst<VaelSurfaceScatter>(); !rocks.Idle(); usleep(1000)) frames(1);
    Graphics::SkipDrawCalls(false);
    frames(10);

    double before = ProcessorMilliseconds();
    for (auto _ : state) frames(1);
    state.counters["processor ms"] = (ProcessorMilliseconds() - before) / double(state.iterations());
    state.counters["triangles"] = Graphics::LastFrame().triangles;
    StopEngine();
    std::filesystem::remove_all(saves);
}
BENCHMARK(SpawnByDay)->Unit(benchmark::kMillisecond)->Iterations(60);

} // namespace
