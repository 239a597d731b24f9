// What a frame costs the main thread without vehicles, with sixteen parked ones, and with sixteen that sweep.
#include "GameParts.h"
#include "engine/Engine.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

#include <benchmark/benchmark.h>
#include <ctime>

using namespace engine;

namespace {

constexpr int Count = 16;

double ThreadMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

void Vehicles(benchmark::State& state, int count, bool work) {
    StartEngine(::GameParts(), {.window = false, .sound = false});
    Scenes::LoadNow("VaelPrototype");
    auto frames = [](int frames) {
        for (int i = 0; i < frames; i++) Frame::Run(1.0 / 60);
    };
    VaelWalker& player = *FindFirst<VaelWalker>();
    VaelWorld& world = *FindFirst<VaelWorld>();
    while (!world.ground.Ready() || !player.Grounded()) frames(1);
    player.ReturnToStation();
    frames(120);
    MoonPlace here = player.Where();
    for (int i = 0; i < count; i++) {
        MoonPlace place = here.MovedTo(here.Offset({float(i % 8) * 7 - 25, 0, -14 - float(i / 8) * 9.0f}));
        int row = i % 2 ? VaelPrototypeCatalog::LunarSweeper : VaelPrototypeCatalog::RideOnSweeper;
        SceneObject& object = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row))->Create();
        object.SetPose(DVec3(place.up) * double(world.ground.MeshGround(place.up) + 0.3f), place.Rotation());
        object.Add<VaelPrototypeVehicle>().Initialize(world, row, StorageId("bench-" + std::to_string(i)));
    }
    frames(300);

    double most = 0, total = 0;
    for (auto _ : state) {
        if (work && Time::Frame() % 60 == 0) {
            for (auto& vehicle : VaelPrototypeVehicle::All())
                vehicle->Steer(
                    VehicleControls{.throttle = 1, .steer = random::Range(-0.5f, 0.5f), .work = true});
        }
        double before = ThreadMilliseconds();
        frames(1);
        double took = ThreadMilliseconds() - before;
        total += took;
        most = std::max(most, took);
    }
    state.counters["main thread ms"] = total / double(state.iterations());
    state.counters["most ms"] = most;
    StopEngine();
}

BENCHMARK_CAPTURE(Vehicles, none, 0, false)->Iterations(1800)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Vehicles, parked, Count, false)->Iterations(1800)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Vehicles, sweeping, Count, true)->Iterations(1800)->Unit(benchmark::kMillisecond);

} // namespace
