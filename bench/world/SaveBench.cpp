// What a save costs the main thread, in a world in which a lot has been built and swept.
#include "BigBase.h"
#include "TestMoon.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/resources/Resources.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/ground/WorldChunk.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/WorldProgress.h"

#include <benchmark/benchmark.h>
#include <ctime>
#include <filesystem>
#include <unistd.h>

namespace {

/// Returns how long this thread has used a processor so far: other programs on the computer don't count.
double WorkedMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

/// A large world that is saved in a temporary folder, which is deleted with it.
struct BigWorld {
    BigWorld() {
        TestMoon::StartGame();
        Scenes::UnloadAll();
        std::swap(Application::Facts().dataFolder, folder);
        Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                             [] { return std::make_shared<VaelConveyorKit>(); });
        Start();
        world->Restore(BigBase());
        world->Object().DestroyNow(); // saves it
        Start();
        TestMoon::Frames(60);
    }
    void Start() {
        SceneObject& object = SceneObject::CreateInactive("moon");
        world = object.Add<VaelWorld>(VaelSettings{.autosaveSeconds = 1e9f});
        world->ground.StartNow();
        object.SetActive(true);
    }
    ~BigWorld() {
        Scenes::UnloadAll();
        VaelProgressStore::FinishAll();
        std::swap(Application::Facts().dataFolder, folder);
        std::filesystem::remove_all(folder);
    }
    /// Sweeps a square field with sides of this many metres, south of the last one, in strokes of 10 m. After
    /// each stroke, 2 s of game time pass.
    void Sweep(int metres) {
        constexpr int Step = 10;
        for (int row = 0; row < metres; row += Step, south += Step) {
            auto at = [&](int east) { return Normalize(Vec3(float(east), 2000, -float(south))) * 2000.0f; };
            for (int column = 0; column < metres; column += Step) {
                world->strokes.CleanStroke(at(column - metres / 2), at(column + Step - metres / 2), Step,
                                           0.5f);
                Frame::Run(1);
                Frame::Run(1);
            }
        }
    }
    int Pages() const {
        int pages = 0;
        for (auto& chunk : world->ground.Chunks())
            pages += chunk->cleaning.mask ? chunk->cleaning.mask->PageCount() : 0;
        return pages;
    }

    LogCapture quiet;
    std::string folder = std::filesystem::temp_directory_path() / ("vael-bench-" + std::to_string(getpid()));
    Ref<VaelWorld> world;
    int south = 60;
};

/// Measures a save. Before each one, a square field with sides of `metres` is swept.
void SaveFrame(benchmark::State& state) {
    BigWorld big;
    big.Sweep(300);
    int swept = int(state.range(0)), fresh = 0;
    double fastest = 0, longest = 0;
    for (auto _ : state) {
        int before = big.Pages();
        if (swept) big.Sweep(swept);
        fresh = big.Pages() - before;
        double start = WorkedMilliseconds();
        Task<void> save = big.world->progress.Save(false);
        double worked = WorkedMilliseconds() - start;
        state.SetIterationTime(worked / 1000);
        if (fastest == 0 || worked < fastest) fastest = worked;
        longest = std::max(longest, worked);
        save.Result();
        TestMoon::Frames(1);
    }
    state.counters["pages"] = big.Pages();
    state.counters["new pages"] = fresh;
    state.counters["fastest ms"] = fastest;
    state.counters["longest ms"] = longest;
}
BENCHMARK(SaveFrame)
    ->ArgName("metres")
    ->Arg(0)
    ->Arg(20)
    ->Arg(100)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(12);

} // namespace
