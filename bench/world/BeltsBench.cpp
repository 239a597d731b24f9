#include "TestWorld.h"
#include "engine/core/Log.h"
#include "engine/resources/Resources.h"
#include "rules/building/StructureKinds.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/conveyors/WorldBelts.h"
#include "world/economy/WorldMoney.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int Rows = 199, Columns = 100, Riders = 5000, Machines = 1000;
const Vec3 Pole(0, 2000, 0);

/// Returns rows of connected belts with capsules on them, and machines without belts.
VaelLooseDustSnapshot LargeBase() {
    VaelLooseDustSnapshot base;
    auto at = [](int row, int column, float height) {
        return Normalize(Pole + Vec3(float(row) * 2 - Rows, 0, float(column) * 5 - Columns * 2.5f)) *
               (2000 + height);
    };
    int32_t id = 1;
    for (int row = 0; row < Rows; row++) {
        for (int column = 0; column < Columns; column++) {
            Vec3 start = at(row, column, 1), end = at(row, column + 1, 1);
            base.belts.push_back(
                {BeltId(id++), PlayerId::Host(), start, Normalize(end - start), end, Normalize(end - start)});
        }
    }
    for (int i = 0; i < Riders; i++) {
        const VaelConveyorSnapshot& belt = base.belts[size_t(i) * 3];
        base.capsules.push_back({.id = CapsuleId(i + 1),
                                 .owner = PlayerId::Host(),
                                 .kilograms = 1,
                                 .capacity = 1,
                                 .position = (belt.start + belt.end) * 0.5f,
                                 .up = Normalize(belt.start)});
    }
    for (int i = 0; i < Machines; i++) {
        constexpr int Kinds[] = {structure::Packager, structure::Splitter, structure::PressureChamber,
                                 structure::StonePress};
        VaelDepotSnapshot machine;
        machine.id = StructureId(i + 1);
        machine.kind = Kinds[i % 4];
        machine.owner = PlayerId::Host();
        machine.position = at(i % 100 * 4, i / 100 + Columns + 5, 0);
        machine.placedPose = true;
        base.structures.push_back(machine);
    }
    base.nextBeltId = id;
    base.nextCapsuleId = Riders + 1;
    base.nextStructureId = Machines + 1;
    return base;
}

struct LargeWorld : TestWorld {
    LargeWorld() {
        Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                             [] { return std::make_shared<VaelConveyorKit>(); });
        (*this)->Restore(LargeBase());
        (*this)->money.SetTeamDollars(1'000'000);
        for (int i = 0; i < 60; i++) {
            Frame::Run(1 / 60.0);
            (*this)->Step();
        }
    }
    LogCapture quiet;
};

/// One frame of a world with 19,900 belts, 5,000 capsules on them and 1,000 machines.
void BeltsFrame(benchmark::State& state) {
    LargeWorld world;
    for (auto _ : state) {
        state.PauseTiming();
        Frame::Run(1 / 60.0);
        state.ResumeTiming();
        world->Step();
    }
    state.counters["riders"] = world->belts.Traffic().Riders();
}
BENCHMARK(BeltsFrame)->Unit(benchmark::kMicrosecond)->Iterations(2000);

/// Builds one more belt above the others, and removes it again.
void BeltsBuild(benchmark::State& state) {
    LargeWorld world;
    Vec3 start = Pole + Vec3(1, 8, 0);
    BeltPlan plan{
        .start = start, .startDirection = Forward, .end = start + Forward * 5.0f, .endDirection = Forward};
    for (auto _ : state) {
        std::vector<BeltId> made;
        Answer built = world->belts.Build(PlayerId::Host(), std::array{plan}, Pole, &made);
        if (!built) return state.SkipWithError(built.Text().c_str());
        world->belts.UndoBelts(PlayerId::Host(), made);
    }
}
BENCHMARK(BeltsBuild)->Unit(benchmark::kMicrosecond)->Iterations(200);

void BeltsRestore(benchmark::State& state) {
    LargeWorld world;
    VaelLooseDustSnapshot base = LargeBase();
    for (auto _ : state) world->Restore(base);
}
BENCHMARK(BeltsRestore)->Unit(benchmark::kMillisecond)->Iterations(3);

} // namespace
