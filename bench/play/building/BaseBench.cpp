// A base of 10,000 pieces: how long it takes to appear, what it costs in a frame while the player runs
// through it, and how long the building tool takes to plan a new piece.
#include "Rooms.h"
#include "TestGame.h"
#include "engine/core/Log.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int Wide = 45, Pieces = 10'000;

void TenThousandPieces(benchmark::State& state) {
    LogCapture quiet;
    TestGame game(true);
    VaelLooseDustSnapshot save;
    save.structures = Rooms(game.World(), game.Player().Where(), Wide, Wide, Pieces);
    save.nextStructureId = Pieces + 1;
    Stopwatch watch;
    game.World().structures.Restore(save);
    state.counters["there after ms"] = watch.Milliseconds();
    watch.Restart();
    game.Frames(1);
    state.counters["first frame ms"] = watch.Milliseconds();
    state.counters["pieces"] = game.World().structures.Count();

    auto& construction = *game.World().Object().Get<VaelDepotConstruction>();
    MoonPlace at = game.Player().Where();
    double longest = 0;
    for (auto _ : state) {
        at = at.MovedTo(at.Offset({0, 0, 0.2f})); // as far as a player gets in a frame at 12 m/s
        game.Player().Teleport(at.position, false);
        watch.Restart();
        construction.Update();
        longest = std::max(longest, watch.Milliseconds());
    }
    state.counters["longest ms"] = longest;

    // Plans each kind of piece at this many places: on the ground in front of the player, or on a deck in the
    // middle of the base.
    constexpr int Looks = 100;
    const BuiltPiece deck = game.World().structures.Base().pieces[Wide * Wide / 2];
    for (auto [name, kind, onDeck] : std::initializer_list<std::tuple<const char*, int, bool>>{
             {"foundation", structure::Foundation, false},
             {"packager", structure::Packager, false},
             {"wall", structure::Wall, true},
             {"half wall", structure::HalfWall, true},
             {"railing", structure::EdgeRailing, true},
             {"roof", structure::Roof, true},
             {"catwalk", structure::Catwalk, true},
             {"panel", structure::SolarPost, true}}) {
        watch.Restart();
        for (int i = 0; i < Looks; i++) {
            Vec3 aim = onDeck ? deck.Placed().ToWorld({float(i % 10) * 0.7f - 3, 0.5f, float(i) * 0.07f - 3})
                              : Vec3(at.Offset({float(i) * 0.1f, 0, 5}));
            auto plan = game.World().structures.Plan(
                {.kind = kind, .aim = aim, .target = onDeck ? deck.id : StructureId()});
            if (plan) std::ignore = game.World().structures.CheckSite(*plan);
        }
        state.counters[std::string(name) + " µs"] = watch.Milliseconds() * 1000 / Looks;
    }
    game.World().structures.Restore({});
}
BENCHMARK(TenThousandPieces)->Unit(benchmark::kMillisecond)->Iterations(1500);

} // namespace
