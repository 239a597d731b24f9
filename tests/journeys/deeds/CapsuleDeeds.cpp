// Packing, carrying, throwing, emptying and selling capsules.
#include "journeys/deeds/Deeds.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "rules/building/StructureKinds.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/tools/WorldInventories.h"

namespace {

/// Goes to a capsule and looks at it, as it is drawn.
bool FaceCapsule(DeedPlayer& player, CapsuleId id) {
    auto* capsule = player.World().capsules.Find(id);
    if (!capsule || !player.Go(capsule->position, 1.2f)) return false;
    auto* view = player.World().Object().Get<VaelCanisterStreaming>()->Find(id);
    if (view) player.Look(view->Object().PointToWorld({0, 0.25f, 0}));
    return view;
}

bool Take(DeedPlayer& player) {
    if (player.Carried()) return true;
    player.EmptyHands();
    return FaceCapsule(player, player.AnyCapsule()) && player.Use("Carry") && player.Carried();
}

/// Packs dust, mostly in one place, where the capsules stand on each other.
bool Pack(DeedPlayer& player) {
    player.EmptyHands();
    player.GoAnywhere();
    player.Turn(10, 50);
    int before = player.World().capsules.Count();
    for (int times = player.Times(); times > 0; times--) {
        player.Fill();
        player.game.Press(Key::Q);
        player.game.Seconds(player.Within(0.1f, 0.7f));
        if (player.Maybe(0.1f)) player.Turn(10, 50);
    }
    player.Note(Format("{} capsules", player.World().capsules.Count() - before));
    return player.World().capsules.Count() > before;
}

/// Throws one capsule after the other at a place, and then takes one out of the heap.
bool Heap(DeedPlayer& player) {
    player.EmptyHands();
    Vec3 place = player.AnySpot();
    if (!player.Go(place, player.Within(1.5f, 4))) return false;
    WorldCapsules& capsules = player.World().capsules;
    int before = capsules.Count();
    for (int times = 1 + player.Times(); times > 0; times--) {
        player.Fill();
        player.Look(place + player.Walker().Up() * player.Within(0, 1.5f));
        player.game.Hold(Key::Q, player.Within(0.3f, 1));
    }
    player.Note(Format("{} capsules", capsules.Count() - before));
    player.game.Seconds(player.Within(0, 8));
    std::vector<const VaelDroppedCanister*> heap;
    capsules.NearbyCapsules(place, 2, heap);
    if (!heap.empty() && FaceCapsule(player, player.AnyOf(heap)->id)) player.Use("Carry");
    return capsules.Count() > before;
}

bool Throw(DeedPlayer& player) {
    if (!Take(player)) return false;
    CapsuleId id = player.Carried();
    Vec3 aim = player.AnySpot();
    player.Go(aim, player.Within(2, 7));
    player.Look(aim + player.Walker().Up() * player.Within(0, 3));
    player.game.Hold(Key::Q, player.Within(0.3f, 1.3f));
    if (player.Maybe(0.7f))
        player.game.Until([&] { return !player.World().capsules.IsCapsuleFlying(id); }, 20);
    return player.Carried() != id;
}

bool SetDown(DeedPlayer& player) {
    if (!Take(player)) return false;
    player.GoAnywhere();
    player.Turn(10, 50);
    player.game.Press(player.Maybe(0.5f) ? Key::Q : Key::F);
    return !player.Carried();
}

bool PutOnBelt(DeedPlayer& player) {
    WorldBelts& belts = player.World().belts;
    if (belts.Count() == 0 || !Take(player)) return false;
    const VaelConveyorPath& path = *belts.Path(BeltWay(player.AnyOf(belts.All()).id));
    Vec3 place = path.Point(path.Length() * player.Within(0.05f, 0.95f));
    if (!player.Go(place, 1.1f)) return false;
    player.Look(place);
    player.game.Press(Key::Q);
    return !player.Carried();
}

bool PourOut(DeedPlayer& player) {
    player.EmptyHands();
    player.Hold("extra_wide_broom");
    return FaceCapsule(player, player.AnyCapsule()) && player.Use("Collect dust");
}

/// Gives dust or a capsule to a machine.
bool Feed(DeedPlayer& player) {
    auto* machine =
        player.AnyStructure({structure::Packager, structure::PressureChamber, structure::StonePress});
    if (!machine) return false;
    Vec3 place = player.World().structures.PoseOf(*machine).position;
    bool capsule = machine->kind != structure::Packager && player.Maybe(0.5f) && Take(player);
    if (!capsule) {
        player.EmptyHands();
        player.Fill();
    }
    if (!player.Go(place, 2.2f)) return false;
    player.Look(place + player.Walker().Up() * player.Within(0.5f, 1.2f));
    return player.Use(capsule ? "Feed" : "Load");
}

/// Sells dust or a capsule at home.
bool Sell(DeedPlayer& player) {
    if (player.Maybe(0.5f) || !Take(player)) {
        player.EmptyHands();
        player.Fill();
    }
    const WorldStations::Station& home = player.World().stations.All()[0];
    if (!player.Go(home.ToWorld({13.2f, 0.3f, 5.9f}), 0.1f)) return false;
    player.Look(home.ToWorld({14.9f, 1.9f, 5.1f}));
    player.Use();
    player.Look(home.ToWorld({14.63f, 1.56f, 4.889f})); // the button
    bool sold = player.Use("Sell");
    player.game.Seconds(player.Within(0, 4));
    return sold;
}

} // namespace

std::span<const Deed> CapsuleDeeds() {
    static constexpr Deed Deeds[] = {
        {"pack", Pack, 7},        {"heap", Heap, 3},        {"take", Take, 3},
        {"throw", Throw, 4},      {"set down", SetDown, 4}, {"put on a belt", PutOnBelt, 4},
        {"pour out", PourOut, 2}, {"feed", Feed, 6},        {"sell", Sell, 3},
    };
    return Deeds;
}
