// What players do at home and in their rooms: drink, play, draw, buy tools, and use whatever is there.
#include "engine/physics/BoxCollider.h"
#include "journeys/deeds/Deeds.h"
#include "play/leisure/chess/VaelChessTable.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/leisure/kitchen/VaelKitchen.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/player/prompts/Interaction.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/economy/VaelUpgradeTree.h"
#include "world/capsules/WorldStations.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/leisure/WorldBoards.h"
#include "world/tools/WorldInventories.h"

namespace {

/// Goes to anything that can be used, and uses it as it is offered.
bool UseAnything(DeedPlayer& player) {
    if (player.Maybe(0.5f)) player.EmptyHands();
    Ref<Interaction> thing = player.AnythingToUse(player.Maybe(0.5f));
    if (!thing) return false;
    player.Note(thing->Object().Name());
    auto* solid = thing->Object().InChildren<Collider>();
    Vec3 place = (solid ? solid->Object() : thing->Object()).Position();
    if (!player.Go(place, 1.3f)) return false;
    player.Look(place + player.Walker().Up() * player.Within(0, 1));
    if (!player.Use()) return false;
    player.PressKeysOfScreen();
    player.game.Seconds(player.Within(0, 4));
    return true;
}

/// Gets a coffee, or drinks it and leaves the mug somewhere.
bool Drink(DeedPlayer& player) {
    auto& coffee = *player.Walker().Object().Get<VaelCoffee>();
    if (!coffee.Holding()) {
        player.EmptyHands();
        auto* kitchen = FindFirst<VaelKitchen>();
        if (!kitchen || !player.Go(kitchen->coffeeAim->Object().Position(), 1.2f)) return false;
        player.Look(Vec3(kitchen->coffeeAim->WorldBounds().Centre()));
        player.Use();
        player.game.Until([&] { return kitchen->State() == VaelKitchen::Machine::Ready; }, 20);
        player.Use();
        return coffee.Holding();
    }
    for (int sips = player.Any(5); sips > 0; sips--) {
        player.game.Click();
        player.game.Seconds(1.5);
    }
    player.GoAnywhere();
    player.Turn(-20, 50);
    player.game.Press(Key::Q);
    return !coffee.Holding();
}

/// Sits down in the lounge, plays a little chess or hockey, and gets up again.
bool Rest(DeedPlayer& player) {
    player.EmptyHands();
    VaelGameLounge* home = nullptr;
    for (VaelGameLounge* one : FindAll<VaelGameLounge>()) {
        if (one->Station() == 0) home = one;
    }
    using Kind = VaelLoungeSpot::Kind;
    constexpr Kind Kinds[] = {Kind::Seat, Kind::ChessWhite, Kind::ChessBlack, Kind::HockeyLeft,
                              Kind::HockeyRight};
    VaelLoungeSpot* spot = home ? home->SpotOf(player.AnyOf(Kinds)) : nullptr;
    if (!spot) return false;
    auto& guest = *player.Walker().Object().Get<VaelLoungePlayer>();
    guest.Take(*spot);
    player.game.Seconds(1);
    auto& chess = *home->Object().InChildren<VaelChessTable>();
    for (int moves = 60; moves > 0 && chess.LocalColour(); moves--) {
        int from = player.Any(64);
        if (auto targets = chess.TargetsOf(from); !targets.empty()) chess.Play(from, player.AnyOf(targets));
        player.game.Frames(2);
    }
    for (int i = 0; i < 20; i++) player.game.MoveMouse({player.Within(-60, 60), player.Within(-60, 60)});
    return guest.Spot() == spot;
}

bool Draw(DeedPlayer& player) {
    WorldBoards& boards = player.World().boards;
    int station = player.Any(player.World().stations.All().size());
    auto at = [&] {
        return BoardInk::Point{{player.Within(0, 1), player.Within(0, 1)}, player.Within(0.005f, 0.05f)};
    };
    boards.SetPen(station, {uint8_t(player.Any(256)), uint8_t(player.Any(256)), 90}, at());
    for (int i = player.Any(12); i > 0; i--) boards.Stroke(at());
    if (player.Any(4) == 0) boards.Undo(station);
    if (player.Any(30) == 0) boards.Wipe(station);
    return true;
}

/// Buys a tool, a larger container or an upgrade.
bool Buy(DeedPlayer& player) {
    const VaelWorld& world = player.World();
    const std::string& tool = player.AnyOf(world.upgrades.Catalog()->tools).tool->toolId;
    const VaelUpgradeTree::Node& node = player.AnyOf(VaelUpgradeTree::Nodes());
    switch (player.Any(3)) {
    case 0:
        return bool(world.purchases.TryPurchaseTool(player.id, tool));
    case 1: {
        int tier = world.inventories.ContainerTier(player.id, tool);
        return bool(world.purchases.TryPurchaseContainer(player.id, tool, tier + 1));
    }
    default:
        int level = world.upgrades.TreeLevel(player.id, node.id);
        return bool(world.purchases.TryPurchaseTreeNode(player.id, node.id, level));
    }
}

} // namespace

std::span<const Deed> HomeDeeds() {
    static constexpr Deed Deeds[] = {
        {"use", UseAnything, 9}, {"drink", Drink, 3}, {"rest", Rest, 2}, {"draw", Draw, 2}, {"buy", Buy, 4},
    };
    return Deeds;
}
