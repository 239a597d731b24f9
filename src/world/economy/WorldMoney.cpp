#include "world/economy/WorldMoney.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/core/NumberText.h"
#include "rules/economy/UpgradeEffects.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>
#include <cmath>

WorldMoney::WorldMoney(VaelWorld& world) : world(world) {}

void WorldMoney::Add(PlayerId player, const Decimal& amount) {
    if (amount == 0) return;
    balance += amount;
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
    if (player == VaelCrew::LocalPlayerId()) LocalBuildMoney(amount);
    if (amount > 0) NOT_BUILT_YET("achievements: refunds are no earnings");
}

void WorldMoney::CrewBuildMoney(PlayerId player, const Decimal& amount) { Add(player, amount); }

bool WorldMoney::ValidTrickPay(PlayerId player, const Decimal& amount) {
    return player && amount > 0 && amount <= MaxTrickDollars;
}

void WorldMoney::PayTrick(PlayerId player, const Decimal& amount) {
    if (!ValidTrickPay(player, amount)) return;
    CrewTrickMoney(player, amount);
    if (player == VaelCrew::LocalPlayerId()) LocalTrickMoney(amount);
}

void WorldMoney::CrewTrickMoney(PlayerId player, const Decimal& amount) {
    if (ValidTrickPay(player, amount)) GrantPurchasedMoney(player, amount);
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
