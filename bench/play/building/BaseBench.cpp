// A base of 10,000 pieces: how long it takes to stand there, what it costs in a frame while the player runs
// through it, and how long the building tool thinks about a place in its middle.
#include "TestGame.h"
#include "engine/core/Log.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int Wide = 45, Pieces = 10'000;

/// Rooms beside each other, each a deck with walls and a roof, as a save would hold them.
VaelLooseDustSnapshot GrownBase(TestGame& game) {
    VaelWorld& world = game.World();
    WorldStructures& structures = world.structures;
    VaelLooseDustSnapshot save;
    auto add = [&](const StructurePlan& plan) {
        VaelDepotSnapshot& piece = save.depots.emplace_back();
        piece.id = StructureId(int(save.depots.size())), piece.kind = plan.kind,
        piece.owner = PlayerId::Host();
        piece.position = plan.position, piece.rotation = Normalize(plan.rotation), piece.placedPose = true;
        piece.support = StructureId(plan.support);
    };
    MoonPlace here = game.Player().Where();
    for (int i = 0; i < Wide * Wide; i++) {
        auto plan = structures.Plan({.kind = structure::Foundation,
                                     .aim = Vec3(here.Offset({8.0f * float(i % Wide - Wide / 2), 0,
                                                              8.0f * float(i / Wide - Wide / 2)}))});
        bool taken =
            std::ranges::any_of(save.depots, [&](auto& one) { return one.position == plan->position; });
        if (!taken) add(*plan);
    }
    save.nextDepotId = Pieces + 1;
    structures.Restore(save);
    std::vector<BuiltPiece> decks = structures.Base().pieces;
    for (const BuiltPiece& deck : decks) {
        const auto& corners = deck.module->polygon;
        for (size_t edge = 0; edge < 4 && int(save.depots.size()) < Pieces; edge++) {
            Vec2 middle = (corners[edge] + corners[(edge + 1) % 4]) * 0.49f;
            auto wall =
                structures.Plan({.kind = edge % 2 ? structure::Wall : structure::WindowWall,
                                 .aim = deck.Placed().ToWorld({middle.x, deck.module->high, middle.y}),
                                 .target = deck.id});
            if (wall && wall->support) add(*wall);
        }
    }
    return save;
}

void TenThousandPieces(benchmark::State& state) {
    LogCapture quiet;
    TestGame game(true);
    VaelLooseDustSnapshot save = GrownBase(game);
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
        at = at.MovedTo(at.Offset({0, 0, 0.2f})); // 12 m/s
        game.Player().Teleport(at.position, false);
        watch.Restart();
        construction.Update();
        longest = std::max(longest, watch.Milliseconds());
    }
    state.counters["longest ms"] = longest;

    // What a player thinks of in the middle of it: on the ground beside it, and on a deck.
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
            auto plan =
                game.World().structures.Plan({.kind = kind, .aim = aim, .target = onDeck ? deck.id : 0});
            if (plan) std::ignore = game.World().structures.CheckSite(*plan);
        }
        state.counters[std::string(name) + " µs"] = watch.Milliseconds() * 1000 / Looks;
    }
    game.World().structures.Restore({});
}
BENCHMARK(TenThousandPieces)->Unit(benchmark::kMillisecond)->Iterations(1500);

} // namespace
