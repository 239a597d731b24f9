#include "world/economy/WorldMoney.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "rules/economy/UpgradeEffects.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/vehicles/VaelTrick.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>
#include <cmath>

struct WorldMoney::TrickMoney {
    static constexpr CrewKind Kind{38, Way::Action};
    Decimal pay;
    template <class V> void Visit(V& v) { v(pay); }
};

struct WorldMoney::Wallet {
    static constexpr CrewKind Kind{17, Way::FromHost};
    Decimal balance;
    uint32_t counted = 0; ///< the receiver's last action in it
    template <class V> void Visit(V& v) { v(balance, counted); }
};

WorldMoney::WorldMoney(VaelWorld& world) : world(world) {}

void WorldMoney::Listen() {
    WorldCrew& crew = world.crew;
    crew.Hears<TrickMoney>([this](auto& from, auto& told) { PayTrick(from.player, told.pay); });
    crew.Hears<Wallet>([this](auto&, auto& told) {
        std::erase_if(uncounted, [&](const Own& own) {
            return own.action <= told.counted || own.until < Time::Unscaled();
        });
        balance = told.balance;
        for (const Own& own : uncounted) balance += own.amount;
    });
    crew.Repeats<Wallet>(0.2, 2, [this](Machine to) {
        auto counted = world.crew.Counted().find(to);
        return Wallet{balance, counted == world.crew.Counted().end() ? 0 : counted->second};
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

/// A change that no action followed in its frame came with the last one.
void WorldMoney::Step() {
    for (Own& own : uncounted) {
        if (own.frame < Time::Frame()) own.action = std::min(own.action, world.crew.LastAction());
    }
}

void WorldMoney::Add(PlayerId player, const Decimal& amount) {
    if (amount == 0) return;
    balance += amount;
    if (!world.crew.IsHost())
        uncounted.push_back(
            {world.crew.LastAction() + 1, amount, Time::Frame(), Time::Unscaled() + Patience});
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
    if (amount > 0) NOT_BUILT_YET("achievements: refunds are no earnings");
}

void WorldMoney::PayTrick(PlayerId player, const Decimal& amount) {
    if (!player || amount <= 0 || amount > VaelTrick::MostDollars) return;
    GrantPurchasedMoney(player, amount);
    world.crew.Tell(player, TrickMoney{amount});
}

void WorldMoney::GrantPurchasedMoney(PlayerId player, const Decimal& amount) {
    if (amount <= 0 || !player) return;
    Add(player, amount);
    world.progress.MarkDirty();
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
