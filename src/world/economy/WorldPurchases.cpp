#include "world/economy/WorldPurchases.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/economy/VaelUpgradeState.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <map>

struct WorldPurchases::Request {
    static constexpr CrewKind Kind{CrewMessage::Purchase, Way::Action};
    WorldPurchases::Kind kind{};
    std::string id;
    int32_t level = 0;
    template <class V> void Visit(V& v) {
        v(kind, id, level);
        v.Check(kind <= WorldPurchases::Kind::VehicleUpgrade && id.size() <= 400, "Purchase");
    }
};

/// What every player owns, according to the host.
struct WorldPurchases::Levels {
    static constexpr CrewKind Kind{CrewMessage::UpgradeLevels, Way::FromHost};
    std::map<PlayerId, VaelUpgradeState> players;
    template <class V> void Visit(V& v) { v.List(players, 4096, "Upgrade levels"); }
};

void WorldPurchases::Listen() {
    WorldCrew& crew = world.crew;
    crew.Does<Request>([this](PlayerId player, auto& request) {
        Deal deal = FindDeal(player, request.kind, request.id, request.level);
        if (deal.refusal) return Answer::No(VaelLoc::T(deal.refusal));
        Make(player, deal);
        return Answer::Yes(Thanks(player, deal));
    });
    crew.Repeats<Levels>(0.5, 10, [this] {
        Levels levels;
        for (PlayerId player : world.upgrades.Players())
            levels.players[player] = world.upgrades.PlayerUpgradeState(player);
        return levels;
    });
    crew.Hears<Levels>([this](auto&, auto& told) {
        bool unheard = !world.crew.Counted<Request>(); // the host hasn't counted this player's last purchase
        for (PlayerId player : world.upgrades.Players()) {
            if (unheard && world.crew.IsLocal(player)) continue;
            auto levels = told.players.find(player);
            world.upgrades.SetPlayerUpgradeState(player, levels == told.players.end() ? VaelUpgradeState()
                                                                                      : levels->second);
        }
        for (auto& [player, levels] : told.players) {
            if (!unheard || !world.crew.IsLocal(player)) world.upgrades.SetPlayerUpgradeState(player, levels);
        }
    });
}

// Buying

WorldPurchases::Deal WorldPurchases::FindDeal(PlayerId player, Kind kind, std::string_view id,
                                              int level) const {
    const WorldUpgrades& upgrades = world.upgrades;
    Deal deal{kind, std::string(id), level};
    std::optional<Decimal> price;
    auto no = [&](const char* why) {
        deal.refusal = why;
        return deal;
    };
    switch (kind) {
    case Kind::Tool:
        price = upgrades.ToolPrice(player, id);
        if (!player || level != NotOwned || !price || world.inventories.OwnsTool(player, id))
            return no(VaelLoc::N("This tool is unavailable."));
        break;
    case Kind::Container:
        price = upgrades.ContainerPrice(player, id);
        if (!player || level != world.inventories.ContainerTier(player, id) || !price)
            return no(VaelLoc::N("This container upgrade is unavailable."));
        if (!world.inventories.OwnsTool(player, id)) return no(VaelLoc::N("Buy the tool first."));
        break;
    case Kind::TreeNode: {
        const VaelUpgradeTree::Node* node = VaelUpgradeTree::Find(id);
        if (!player || !node || level != upgrades.TreeLevel(player, id))
            return no(VaelLoc::N("This upgrade is unavailable."));
        if (level >= upgrades.TreeMaxLevel(*node)) return no(VaelLoc::N("Fully upgraded."));
        if (!upgrades.TreeRequirementsMet(player, *node))
            return no(VaelLoc::N("Unlock the connected upgrades first."));
        if (!node->tool.empty()) return FindDeal(player, Kind::Container, node->tool, level);
        price = upgrades.TreePrice(player, id);
        if (!price) return no(VaelLoc::N("This upgrade is unavailable."));
        break;
    }
    case Kind::VehicleUpgrade:
        if (const char* why = vehicles.look(player, id, level, price)) return no(why);
        break;
    }
    if (!world.progress.MayChange()) return no(VaelLoc::N("Save unavailable. Purchase not made."));
    deal.price = *price;
    if (deal.price > world.money.Balance())
        return no(VaelLoc::N("Not enough money. Launch deposited dust to earn more."));
    return deal;
}

void WorldPurchases::Make(PlayerId player, const Deal& deal) {
    if (deal.kind == Kind::Tool)
        world.inventories.GiveTool(player, deal.id);
    else if (deal.kind == Kind::VehicleUpgrade)
        vehicles.raise(deal.id);
    else if (deal.kind == Kind::Container)
        world.inventories.PlayerContainerTiers(player)[deal.id] = deal.level + 1;
    else
        world.upgrades.RaiseTreeLevel(player, deal.id);
    world.money.Add(player, -deal.price);
    if (world.crew.IsLocal(player)) LocalPurchase(deal.kind, deal.id, deal.level);
    world.upgrades.CommitUpgrade(player);
}

Answer WorldPurchases::TryPurchase(PlayerId player, Kind kind, std::string_view id, int level) {
    return world.crew.Act(player, Request{kind, std::string(id), level});
}

std::string WorldPurchases::Thanks(PlayerId player, const Deal& deal) const {
    if (deal.kind == Kind::VehicleUpgrade) return {}; // `WorldVehicles` writes its own text
    if (deal.kind == Kind::Tool)
        return std::string(VaelLoc::T("Tool purchased. Choose a quick slot to equip it."));
    if (deal.kind == Kind::Container)
        return VaelLoc::F("{0} container now holds {1} kg.", ToolName(deal.id),
                          VaelLoc::Number(world.inventories.ContainerCapacityKg(player, deal.id), "0.##"));
    const VaelUpgradeTree::Node& node = *VaelUpgradeTree::Find(deal.id);
    std::string_view title = VaelLoc::T(node.title);
    if (node.MaxLevel() < 2) return VaelLoc::F("{0} installed.", title);
    return VaelLoc::F("{0} {1} installed.", title, WorldUpgrades::Roman(deal.level + 1));
}

std::string WorldPurchases::ToolName(std::string_view id) const {
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    ToolPtr tool = catalog ? catalog->Tool(id) : nullptr;
    return std::string(tool ? VaelLoc::T(tool->displayName) : VaelLoc::T("tool"));
}

Answer WorldPurchases::TryPurchaseTool(PlayerId player, std::string_view tool, int level) {
    return TryPurchase(player, Kind::Tool, tool, level);
}

Answer WorldPurchases::TryPurchaseContainer(PlayerId player, std::string_view tool, int tier) {
    return TryPurchase(player, Kind::Container, tool, tier);
}

Answer WorldPurchases::TryPurchaseTreeNode(PlayerId player, std::string_view node, int level) {
    const VaelUpgradeTree::Node* found = VaelUpgradeTree::Find(node);
    if (found && world.upgrades.TreeToolMissing(player, *found))
        return Answer::No(
            VaelLoc::F("Buy the {0} in the shop first.", VaelLoc::Lower(ToolName(found->tool))));
    return TryPurchase(player, Kind::TreeNode, node, level);
}
