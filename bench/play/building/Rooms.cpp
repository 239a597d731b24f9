#include "Rooms.h"
#include "rules/building/StructureKinds.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"

#include <set>

std::vector<VaelDepotSnapshot> Rooms(VaelWorld& world, const MoonPlace& middle, int wide, int deep,
                                     int pieces) {
    WorldStructures& structures = world.structures;
    VaelLooseDustSnapshot save;
    auto add = [&](const StructurePlan& plan) {
        VaelDepotSnapshot& piece = save.structures.emplace_back();
        piece.id = StructureId(int(save.structures.size()));
        piece.kind = plan.kind;
        piece.owner = PlayerId::Host();
        piece.position = plan.position;
        piece.rotation = Normalize(plan.rotation);
        piece.placedPose = true;
        piece.support = plan.support;
    };
    std::set<std::array<float, 3>> taken;
    for (int i = 0; i < wide * deep; i++) {
        DVec3 there =
            middle.Offset({8.0f * float(i % wide - wide / 2), 0, 8.0f * float(i / wide - deep / 2)});
        auto plan = structures.Plan({.kind = structure::Foundation, .aim = Vec3(there)});
        if (taken.insert({plan->position.x, plan->position.y, plan->position.z}).second) add(*plan);
    }
    save.nextStructureId = pieces + 1;
    structures.Restore(save);
    std::vector<BuiltPiece> decks = structures.Base().pieces;
    for (const BuiltPiece& deck : decks) {
        const auto& corners = deck.module->polygon;
        for (size_t edge = 0; edge < 4 && int(save.structures.size()) < pieces; edge++) {
            Vec2 along = (corners[edge] + corners[(edge + 1) % 4]) * 0.49f;
            auto wall = structures.Plan({.kind = edge % 2 ? structure::Wall : structure::WindowWall,
                                         .aim = deck.Placed().ToWorld({along.x, deck.module->high, along.y}),
                                         .target = deck.id});
            if (wall && wall->support) add(*wall);
        }
    }
    return save.structures;
}
