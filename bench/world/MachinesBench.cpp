#include "TestWorld.h"
#include "engine/core/Log.h"
#include "engine/maths/Rotation.h"
#include "engine/resources/Resources.h"
#include "rules/building/StructureKinds.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"

#include <benchmark/benchmark.h>

namespace {

// At each place of this grid are a packager, a pressure chamber and a solar panel: 1,026 machines in all.
constexpr int Rows = 18, Columns = 19;
constexpr float PortHeight = 0.85f;
const Vec3 Pole(0, 2000, 0);

/// Packagers send their dust into pressure chambers, and those send their sand onto belts that fill up.
VaelLooseDustSnapshot BusyBase() {
    VaelLooseDustSnapshot base;
    int32_t id = 1, belt = 1;
    for (int place = 0; place < Rows * Columns; place++) {
        Vec3 up = Normalize(Pole + Vec3(float(place % Columns - Columns / 2) * 6, 0,
                                        float(place / Columns - Rows / 2) * 20)),
             ahead = Normalize(ProjectOnPlane(Forward, up));
        auto at = [&](float metres, float height) { return up * (2000 + height) + ahead * metres; };
        auto build = [&](int kind, float metres) {
            VaelDepotSnapshot machine;
            machine.id = StructureId(id++);
            machine.kind = kind;
            machine.owner = PlayerId::Host();
            machine.position = at(metres, 0);
            machine.rotation = Look(ahead, up);
            machine.placedPose = true;
            base.structures.push_back(machine);
            return machine.id;
        };
        auto lay = [&](float from, float to) {
            base.belts.push_back(
                {BeltId(belt++), PlayerId::Host(), at(from, PortHeight), ahead, at(to, PortHeight), ahead});
        };
        StructureId packager = build(structure::Packager, 0);
        build(structure::PressureChamber, 6);
        build(structure::SolarTracker, 17);
        lay(0.9f, 4.9f);
        lay(7.1f, 14);
        base.vehicles.push_back({StorageId::Packager(packager, PlayerId::Host()), 100, 100});
    }
    base.nextStructureId = id;
    base.nextBeltId = belt;
    return base;
}

/// One frame of a world in which a thousand machines work.
void MachinesFrame(benchmark::State& state) {
    LogCapture quiet;
    TestWorld world;
    Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                         [] { return std::make_shared<VaelConveyorKit>(); });
    world->Restore(BusyBase());
    world->machines.sun = Up;
    for (int i = 0; i < 600; i++) {
        Frame::Run(1 / 60.0);
        world->Step();
    }
    for (auto _ : state) {
        state.PauseTiming();
        Frame::Run(1 / 60.0);
        state.ResumeTiming();
        world->Step();
    }
    int running = 0;
    for (const VaelDepotSnapshot& structure : world->structures.All()) {
        const VaelProductionState* machine = world->machines.ProductionOf(structure.id);
        running += machine && machine->running;
    }
    state.counters["chambers running"] = running;
    state.counters["riders"] = world->belts.Traffic().Riders();
}
BENCHMARK(MachinesFrame)->Unit(benchmark::kMicrosecond)->Iterations(1200);

} // namespace
