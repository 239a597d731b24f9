#include "world/economy/WorldMoney.h"
#include "engine/core/NumberText.h"
#include "rules/economy/UpgradeEffects.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/vehicles/VaelTrick.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <cmath>

struct WorldMoney::TrickMoney {
    // A vehicle must fly and land between two tricks, which limits how many there can be.
    static constexpr CrewKind Kind{.number = CrewMessage::TrickMoney, .way = Way::Action, .aMinute = 20};
    Decimal pay;
    template <class V> void Visit(V& v) { v(pay); }
};

struct WorldMoney::AdvertCoins {
    // Four adverts of 15 seconds fit into a minute.
    static constexpr CrewKind Kind{.number = CrewMessage::AdvertCoins, .way = Way::Action, .aMinute = 4};
    Decimal promised; ///< the reward that the player's screen showed; not sent, as the host computes it
    template <class V> void Visit(V&) {}
};

struct WorldMoney::Wallet {
    static constexpr CrewKind Kind{CrewMessage::Wallet, Way::FromHost};
    Decimal balance;
    template <class V> void Visit(V& v) { v(balance); }
};

WorldMoney::WorldMoney(VaelWorld& world) : world(world) {}

void WorldMoney::Listen() {
    WorldCrew& crew = world.crew;
    crew.Does<TrickMoney>([this](PlayerId player, auto& deed) {
        if (!player || deed.pay <= 0 || deed.pay > VaelTrick::MostDollars) return Answer::No();
        if (!world.storages.mayDrive(player, {})) return Answer::No();
        GrantPurchasedMoney(player, deed.pay);
        return Answer::Yes();
    });
    crew.Does<AdvertCoins>([this](PlayerId player, auto& deed) {
        Decimal pay = !player ? 0 : deed.promised > 0 ? deed.promised : OwnedContainersWorth(player);
        if (pay <= 0) return Answer::No();
        GrantPurchasedMoney(player, pay);
        world.progress.Save();
        return Answer::Yes();
    });
    crew.Repeats<Wallet>(0.2, 2, [this] { return Wallet{balance}; });
    crew.Hears<Wallet>([this](auto&, auto& told) {
        std::erase_if(uncounted, [&](const Own& own) { return world.crew.Counted(own.action); });
        balance = told.balance;
        for (const Own& own : uncounted) balance += own.amount;
    });
}

void WorldMoney::Restore(const VaelLooseDustSnapshot& from) {
    balance = 0;
    uncounted.clear();
    for (auto& wallet : from.wallets) balance += wallet.dollars;
}

void WorldMoney::Snapshot(VaelLooseDustSnapshot& to) const {
    to.wallets.push_back({PlayerId::Team(), std::max(balance, Decimal(0)), 0});
}

void WorldMoney::Add(PlayerId player, const Decimal& amount) {
    if (amount == 0) return;
    balance += amount;
    if (!world.crew.IsHost() && world.crew.IsLocal(player))
        uncounted.push_back({world.crew.ThisAction(), amount});
    Changed(player, amount);
}

bool WorldMoney::TrySpend(PlayerId player, const Decimal& price) {
    if (price > balance) return false;
    Add(player, -price);
    return true;
}

void WorldMoney::PaySection(int region, PlayerId cleaner) {
    float setting = world.settings.dollarsPerSection;
    Decimal pay = std::isfinite(setting) ? Cents(Decimal(std::max(0.0f, setting))) : 0;
    if (!cleaner) cleaner = PlayerId::Team();
    Decimal bounty = RegionBounty(cleaner), sum = pay + bounty;
    if (sum <= 0) return;
    Add(cleaner, sum);
    world.progress.MarkDirty();
    if (bounty > 0) RegionBountyPaid(cleaner, bounty);
    SectionPaid(region, sum);
}

Decimal WorldMoney::RegionBounty(PlayerId player) const {
    return upgrade::BountyDollars * world.upgrades.TreeLevel(player, "eco.bounty");
}

Decimal WorldMoney::PayoutMultiplier(PlayerId player) const {
    int percent = upgrade::PayoutPercent * world.upgrades.TreeLevel(player, "eco.payout");
    if (world.upgrades.TreeLevel(player, "eco.exchange") > 0) percent += upgrade::ExchangePercent;
    return Decimal(100 + percent) / 100;
}

void WorldMoney::ChargeBuild(PlayerId player, const Decimal& amount) {
    Add(player, amount);
    if (amount > 0) Refunded(player, amount);
}

void WorldMoney::PayTrick(PlayerId player, const Decimal& amount) {
    std::ignore = world.crew.Act(player, TrickMoney{amount});
}

void WorldMoney::GrantPurchasedMoney(PlayerId player, const Decimal& amount) {
    if (amount <= 0 || !player) return;
    Add(player, amount);
    world.progress.MarkDirty();
}

Answer WorldMoney::PayAdvert(PlayerId player, const Decimal& promised) {
    return world.crew.Act(player, AdvertCoins{promised});
}

Decimal WorldMoney::OwnedContainersWorth(PlayerId player) const {
    float dollars = world.settings.dollarsPerKilogram;
    const VaelUpgradeCatalog* catalog = world.upgrades.Catalog();
    if (!catalog || !std::isfinite(dollars) || dollars <= 0) return 0;
    double kilograms = 0;
    for (const VaelToolOffer& offer : catalog->tools) {
        if (world.inventories.OwnsTool(player, offer.tool->toolId))
            kilograms += world.inventories.ContainerCapacityKg(player, offer.tool->toolId);
    }
    try {
        return Cents(Decimal(kilograms) * Decimal(dollars) * PayoutMultiplier(player));
    } catch (const std::overflow_error&) {
        return 0;
    }
}

std::string WorldMoney::FormatMoney(const Decimal& amount) {
    return "$" + NumberText(amount.Floor(2), "0.00");
}
