// Building and removing pieces, machines and belts: at once, which makes large bases in seconds, and with the
// building tool.
#include "engine/physics/PhysicsQueries.h"
#include "journeys/deeds/Deeds.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldBelts.h"
#include "world/economy/WorldMoney.h"

#include <tuple>

namespace {

int AnyKind(DeedPlayer& player) {
    static const std::vector<int> kinds = [] {
        std::vector<int> all;
        for (int kind = 1; kind <= BuildCatalogue::LargestKind(); kind++) {
            if (BuildCatalogue::Find(kind)) all.push_back(kind);
        }
        for (int often : {structure::Foundation, structure::Packager, structure::Garage, structure::Splitter,
                          structure::PressureChamber, structure::StonePress, structure::CapsuleCatcher})
            all.insert(all.end(), 6, often);
        return all;
    }();
    return player.AnyOf(kinds);
}

/// Builds a few rooms in a row, each with its roof.
bool House(DeedPlayer& player) {
    WorldStructures& structures = player.World().structures;
    player.World().money.Add(player.id, 5000);
    auto build = [&](int kind, Vec3 aim, StructureId on) {
        StructureId made;
        auto plan = structures.Plan({.kind = kind, .aim = aim, .target = on});
        if (plan) std::ignore = structures.Build(player.id, *plan, plan->position, &made);
        return made;
    };
    Vec3 next = player.AnyGround(40);
    StructureId deck;
    for (int rooms = 1 + player.Any(5); rooms > 0; rooms--) {
        StructureId made = build(structure::Foundation, player.Ground(next), {});
        if (!made) break;
        deck = made;
        BuiltPiece floor = *structures.Base().Find(deck);
        const std::vector<Vec2>& corners = floor.module->polygon;
        for (size_t i = 0; i < corners.size(); i++) {
            constexpr int Walls[] = {structure::Wall, structure::WindowWall, structure::DoorWall};
            Vec2 middle = (corners[i] + corners[(i + 1) % corners.size()]) * 0.49f;
            build(player.AnyOf(Walls), floor.Placed().ToWorld({middle.x, floor.module->high, middle.y}),
                  deck);
        }
        build(structure::Roof, floor.position, deck);
        next = floor.Placed().ToWorld({8, 0, 0});
    }
    return bool(deck);
}

/// Lays a belt from one port to another, or to or from any place.
bool LayBelt(DeedPlayer& player) {
    WorldBelts& belts = player.World().belts;
    std::vector<WorldBelts::Port> ports, starts, ends;
    const VaelDepotSnapshot* near = player.AnyStructure();
    belts.BeltPorts(near ? near->position : Vec3(player.site.position), 30, ports);
    for (auto& port : ports) {
        if (!port.occupied) (port.output ? starts : ends).push_back(port);
    }
    if (starts.empty() && ends.empty()) return false;
    Vec3 place = player.AnyGround(30), up = Normalize(place);
    WorldBelts::Port free{.position = place + up * 0.85f,
                          .direction = AxisTurn(up, player.Within(0, 360)) * MoonPlace(DVec3(place)).ahead};
    bool fromPort = !starts.empty(), toPort = !ends.empty() && (!fromPort || player.Any(3) > 0);
    WorldBelts::Port from = fromPort ? player.AnyOf(starts) : free, to = toPort ? player.AnyOf(ends) : free;
    BeltPlan plan{.start = from.position,
                  .startDirection = from.direction,
                  .end = to.position,
                  .endDirection = to.direction,
                  .startStructure = from.structure,
                  .endStructure = to.structure,
                  .startBelt = from.belt,
                  .endBelt = to.belt,
                  .startAtStation = from.station,
                  .endAtStation = to.station};
    Vec3 here = (plan.start + plan.end) * 0.5f;
    auto verdict = belts.CheckBelt(plan, here);
    std::vector<BeltPlan> plans{plan};
    if (!verdict.answer && verdict.routable) plans = belts.RouteBelt(plan, here);
    return !plans.empty() && belts.Build(player.id, plans, here);
}

// With the building tool

int Built(const DeedPlayer& player) {
    return player.World().structures.Count() + player.World().belts.Count();
}

/// Takes the building tool; null if the player's hands don't get free.
VaelDepotBuilder* HoldTool(DeedPlayer& player) {
    player.EmptyHands();
    return player.Hold("building_tool") ? player.Walker().Object().Get<VaelDepotBuilder>() : nullptr;
}

/// Presses the use key if the tool is ready, and returns how many pieces there are more.
int Click(DeedPlayer& player, const VaelDepotBuilder& tool) {
    player.game.Frames(12);
    if (!tool.IsOpen() || !tool.Ready()) return 0;
    int before = Built(player);
    player.game.Click();
    player.game.Frames(8);
    return Built(player) - before;
}

/// Places one piece after the other, wherever the player looks.
bool Place(DeedPlayer& player) {
    player.GoAnywhere();
    VaelDepotBuilder* tool = HoldTool(player);
    int kind = AnyKind(player), built = 0;
    if (!tool || !tool->Place(kind)) return false;
    int wanted = player.Times();
    for (int tries = wanted + 6; tries > 0 && built < wanted; tries--) {
        player.Turn(-10, 50);
        if (player.Maybe(0.15f)) Input::Scroll({0, float(player.Any(3) - 1)});
        built += Click(player, *tool);
    }
    player.Note(Format("{} of kind {}", built, kind));
    return built > 0;
}

/// Lays a belt between two places that the player looks at: ports, if there are any near by.
bool Connect(DeedPlayer& player) {
    player.GoAnywhere();
    VaelDepotBuilder* tool = HoldTool(player);
    if (!tool || !tool->LayBelts()) return false;
    std::vector<WorldBelts::Port> ports;
    player.World().belts.BeltPorts(player.Here(), 9, ports);
    std::erase_if(ports, [](auto& port) { return port.occupied; });
    auto look = [&] {
        if (!ports.empty() && player.Maybe(0.7f)) return player.Look(player.AnyOf(ports).position);
        player.Turn(10, 30);
    };
    int before = Built(player);
    for (int tries = 0; tries < 6 && Built(player) == before; tries++) {
        look();
        Click(player, *tool);
    }
    int laid = Built(player) - before;
    if (laid > 0 && player.Maybe(0.2f)) {
        player.game.Hold(Key::LeftCtrl);
        player.game.Press(Key::Z);
        player.game.LetGo(Key::LeftCtrl);
        player.Note("and undo it");
    }
    return laid > 0;
}

/// Removes what the player looks at.
bool TakeDown(DeedPlayer& player) {
    player.GoAnywhere();
    VaelDepotBuilder* tool = HoldTool(player);
    if (!tool || !tool->TakeDown()) return false;
    int gone = 0;
    for (int tries = 4 + player.Times(); tries > 0 && gone < 3; tries--) {
        player.Turn(-10, 40);
        gone -= Click(player, *tool);
    }
    player.Note(Format("{} pieces", gone));
    return gone > 0;
}

/// Stands on top of something, and may remove it from under their own feet.
bool StandOn(DeedPlayer& player) {
    Vec3 place = player.AnySpot(), up = Normalize(place);
    player.EmptyHands();
    RayHit top;
    if (!RayCast(DVec3(place + up * 9.0f), -up, 12, top, {.layers = 1})) return false;
    player.Walker().Teleport(DVec3(top.point + up * 1.1f));
    player.game.Seconds(player.Within(0.5f, 3));
    if (VaelDepotBuilder* tool = player.Maybe(0.5f) ? HoldTool(player) : nullptr; tool && tool->TakeDown()) {
        player.Turn(85, 85);
        player.Note(Format("and remove {} pieces", -Click(player, *tool)));
    }
    player.game.Hold(Key::W, player.Within(0, 1.5f));
    return true;
}

} // namespace

bool BuildAnything(DeedPlayer& player) {
    WorldStructures& structures = player.World().structures;
    int kind = AnyKind(player);
    for (int tries = 0; tries < 8; tries++) { // boulders or other pieces may be in the way
        const VaelDepotSnapshot* on = player.Any(2) ? player.AnyStructure() : nullptr;
        Vec3 aside(player.Within(-4, 4), player.Within(0, 3), player.Within(-4, 4));
        auto plan = structures.Plan(
            {.kind = kind,
             .aim = on ? Vec3(MoonPlace(DVec3(on->position)).Offset(aside)) : player.AnyGround(35),
             .yaw = player.Within(0, 360),
             .target = on ? on->id : StructureId(),
             .free = player.Any(4) == 0});
        if (plan && structures.Build(player.id, *plan, plan->position)) {
            player.Note(Format("kind {}", kind));
            return true;
        }
    }
    return false;
}

bool RemoveAnything(DeedPlayer& player) {
    if (player.Any(2) && player.World().belts.Count() > 0) {
        const VaelConveyorSnapshot belt = player.AnyOf(player.World().belts.All());
        return bool(player.World().belts.Remove(player.id, belt.id, belt.start));
    }
    const VaelDepotSnapshot* piece = player.AnyStructure();
    if (!piece || (piece->kind == structure::Garage && player.Any(6))) return false; // a lot depends on it
    player.Note(Format("kind {}", piece->kind));
    return bool(player.World().structures.Remove(player.id, piece->id, Vec3(piece->position)));
}

std::span<const Deed> BuildingDeeds() {
    static constexpr Deed Deeds[] = {
        {"build", BuildAnything, 12}, {"remove", RemoveAnything, 4}, {"lay a belt", LayBelt, 10},
        {"house", House, 1},          {"place", Place, 7},           {"connect", Connect, 5},
        {"take down", TakeDown, 4},   {"stand on", StandOn, 5},
    };
    return Deeds;
}
