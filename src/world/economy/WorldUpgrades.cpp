#include "world/economy/WorldUpgrades.h"
#include "rules/economy/UpgradeEffects.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>
#include <cmath>
#include <set>

WorldUpgrades::WorldUpgrades(VaelWorld& world) : world(world) {}

const VaelUpgradeCatalog* WorldUpgrades::Catalog() const { return world.settings.upgradeCatalog; }

// Levels, and what players own

int WorldUpgrades::TreeLevel(PlayerId player, std::string_view node) const {
    const VaelUpgradeTree::Node* found = VaelUpgradeTree::Find(node);
    if (!found) return 0;
    if (found->branch == VaelUpgradeTree::Branch::Core) return 1;
    if (!found->tool.empty()) return world.inventories.ContainerTier(player, found->tool);
    auto levels = treeLevels.find(player);
    if (levels == treeLevels.end()) return 0;
    auto level = levels->second.find(node);
    return level == levels->second.end() ? 0 : level->second;
}

int WorldUpgrades::TreeMaxLevel(const VaelUpgradeTree::Node& node) const {
    if (node.tool.empty()) return node.MaxLevel();
    return Catalog() ? int(Catalog()->containers.size()) : 0;
}

bool WorldUpgrades::TreeRequirementsMet(PlayerId player, const VaelUpgradeTree::Node& node) const {
    auto met = [&](auto& requirement) { return TreeLevel(player, requirement.node) >= requirement.level; };
    if (node.requiresAny) return std::ranges::any_of(node.requirements, met);
    return std::ranges::all_of(node.requirements, met);
}

bool WorldUpgrades::TreeToolMissing(PlayerId player, const VaelUpgradeTree::Node& node) const {
    return !node.tool.empty() && !world.inventories.OwnsTool(player, node.tool);
}

int WorldUpgrades::TreeLevelsOwned(PlayerId player) const {
    int sum = 0;
    for (auto& node : VaelUpgradeTree::Nodes()) {
        if (node.branch != VaelUpgradeTree::Branch::Core) sum += TreeLevel(player, node.id);
    }
    return sum;
}

int WorldUpgrades::TreeLevelsTotal() const {
    int sum = 0;
    for (auto& node : VaelUpgradeTree::Nodes()) {
        if (node.branch != VaelUpgradeTree::Branch::Core) sum += TreeMaxLevel(node);
    }
    return sum;
}

void WorldUpgrades::SetTreeLevels(PlayerId player, const Levels& levels) {
    Levels known;
    for (auto& [id, level] : levels) {
        const VaelUpgradeTree::Node* node = VaelUpgradeTree::Find(id);
        if (!node || !node->tool.empty() || node->branch == VaelUpgradeTree::Branch::Core) continue;
        if (int kept = std::clamp(level, 0, node->MaxLevel())) known[id] = kept;
    }
    treeLevels[player] = std::move(known);
    treeVersion++;
}

void WorldUpgrades::RaiseTreeLevel(PlayerId player, std::string_view node) {
    treeLevels[player][std::string(node)]++;
    treeVersion++;
}

std::vector<PlayerId> WorldUpgrades::Players() const {
    std::vector<PlayerId> all = world.inventories.Players();
    for (auto& [player, levels] : treeLevels) {
        if (std::ranges::find(all, player) == all.end()) all.push_back(player);
    }
    return all;
}

VaelUpgradeState WorldUpgrades::PlayerUpgradeState(PlayerId player) const {
    VaelUpgradeState state;
    const VaelUpgradeSnapshot& owned = world.inventories.Owned(player);
    state.inventoryTier = owned.inventoryTier;
    for (auto& tool : owned.tools) state.tools[tool.id] = tool.level;
    for (auto& [tool, tier] : world.inventories.ContainerTiers(player)) {
        if (tier > 0) state.containers[tool] = tier;
    }
    auto levels = treeLevels.find(player);
    if (levels == treeLevels.end()) return state;
    for (auto& [node, level] : levels->second) {
        if (level > 0) state.tree[node] = level;
    }
    return state;
}

void WorldUpgrades::SetPlayerUpgradeState(PlayerId player, const VaelUpgradeState& state) {
    if (!player || PlayerUpgradeState(player) == state) return;
    VaelUpgradeSnapshot& owned = world.inventories.PlayerUpgrades(player);
    owned.inventoryTier = state.inventoryTier;
    owned.tools.clear();
    for (auto& [tool, level] : state.tools) owned.tools.push_back({tool, level});
    auto& tiers = world.inventories.PlayerContainerTiers(player);
    tiers.clear();
    tiers.insert(state.containers.begin(), state.containers.end());
    treeLevels[player] = {state.tree.begin(), state.tree.end()};
    treeVersion++;
    world.progress.MarkDirty();
    world.inventories.DropMissingTools(player);
    Changed(player);
}

void WorldUpgrades::RefundOldVehicleTree(PlayerId player, std::string_view node, int level) {
    int refund = VaelUpgradeTree::OldTreeRefund(node, level);
    if (refund == 0) return;
    world.money.Add(player, refund);
    vehicleTreeRefund += refund;
    world.progress.MarkDirty();
}

// Prices

Decimal WorldUpgrades::PriceMultiplier(PlayerId player) const {
    return Decimal(100 - upgrade::DiscountPercent * TreeLevel(player, "eco.discount")) / 100;
}

Decimal WorldUpgrades::Discounted(PlayerId player, const Decimal& price) const {
    return WorldMoney::Cents(price * PriceMultiplier(player));
}

std::optional<Decimal> WorldUpgrades::ToolPrice(PlayerId player, std::string_view tool) const {
    const VaelToolOffer* offer = Catalog() ? Catalog()->Find(tool) : nullptr;
    if (!offer || offer->purchaseDollars < 0 || world.inventories.OwnsTool(player, tool)) return {};
    return Discounted(player, offer->purchaseDollars);
}

std::optional<Decimal> WorldUpgrades::ContainerPrice(PlayerId player, std::string_view tool) const {
    ToolPtr sold = Catalog() ? Catalog()->Tool(tool) : nullptr;
    if (!sold || sold->buildTool || sold->containerKg <= 0 || !player) return {};
    Decimal price = Catalog()->ContainerPrice(*sold, world.inventories.ContainerTier(player, tool));
    if (price < 0) return {};
    return Discounted(player, price);
}

std::optional<Decimal> WorldUpgrades::TreePrice(PlayerId player, std::string_view node) const {
    const VaelUpgradeTree::Node* found = VaelUpgradeTree::Find(node);
    if (!found || !player) return {};
    if (!found->tool.empty()) return ContainerPrice(player, found->tool);
    int level = TreeLevel(player, node);
    if (level >= int(found->prices.size())) return {};
    return Decimal(found->prices[size_t(level)]);
}

// Effects

float WorldUpgrades::CleaningWidthMultiplier(PlayerId player) const {
    float surge = TreeLevel(player, "clean.surge") > 0 ? upgrade::SurgeHead : 0;
    return 1 + upgrade::Width * float(TreeLevel(player, "clean.width")) + surge;
}

float WorldUpgrades::CleaningDepthMultiplier(PlayerId player) const {
    float surge = TreeLevel(player, "clean.surge") > 0 ? upgrade::SurgeHead : 0;
    return 1 + upgrade::Depth * float(TreeLevel(player, "clean.depth")) + surge;
}

float WorldUpgrades::CleaningReachBonus(PlayerId player) const {
    float surge = TreeLevel(player, "clean.surge") > 0 ? upgrade::SurgeReach : 0;
    return upgrade::Reach * float(TreeLevel(player, "clean.reach")) + surge;
}

bool WorldUpgrades::AutoPacks(PlayerId player) const { return TreeLevel(player, "clean.autopack") > 0; }

float WorldUpgrades::MoveSpeedMultiplier(PlayerId player) const {
    float exo = TreeLevel(player, "suit.exo") > 0 ? upgrade::ExoSpeed : 1;
    return (1 + upgrade::Stride * float(TreeLevel(player, "suit.stride"))) * exo;
}

float WorldUpgrades::JumpMultiplier(PlayerId player) const {
    float exo = TreeLevel(player, "suit.exo") > 0 ? upgrade::ExoJump : 1;
    return (1 + upgrade::Jump * float(TreeLevel(player, "suit.jump"))) * exo;
}

int WorldUpgrades::HelmetLampLevel(PlayerId player) const { return TreeLevel(player, "suit.lamp"); }

float WorldUpgrades::DepositTimeMultiplier(PlayerId player) const {
    float express = TreeLevel(player, "logi.express") > 0 ? upgrade::Express : 1;
    return std::pow(upgrade::Transfer, float(TreeLevel(player, "logi.transfer"))) * express;
}

float WorldUpgrades::ThrowMultiplier(PlayerId player) const {
    return 1 + upgrade::Throw * float(TreeLevel(player, "logi.throw"));
}

int WorldUpgrades::JetpackBoosts(PlayerId player) const {
    int level = TreeLevel(player, VaelUpgradeTree::Jetpack);
    return level < 1 ? 0 : level + VaelUpgradeTree::JetpackBaseBoosts;
}

bool WorldUpgrades::HasGravityBoots(PlayerId player) const {
    return TreeLevel(player, VaelUpgradeTree::Boots) > 0;
}

// Brushes, purchases and level numbers

bool WorldUpgrades::IsBrush(std::string_view tool) const {
    ToolPtr sold = Catalog() ? Catalog()->Tool(tool) : nullptr;
    return sold && !sold->buildTool && tool != Catalog()->StarterId();
}

bool WorldUpgrades::OwnsBetterBrush(PlayerId player) const {
    if (!Catalog()) return false;
    return std::ranges::any_of(Catalog()->tools, [&](auto& offer) {
        const std::string& id = offer.tool->toolId;
        return (IsBrush(id) && world.inventories.OwnsTool(player, id)) ||
               world.inventories.ContainerTier(player, id) > 0;
    });
}

void WorldUpgrades::CommitUpgrade(PlayerId player) {
    world.progress.MarkDirty();
    world.progress.Save();
    Changed(player);
}

std::string WorldUpgrades::Roman(int level) {
    constexpr const char* Numerals[] = {"I", "II", "III", "IV", "V"};
    return level >= 1 && level <= 5 ? Numerals[level - 1] : std::to_string(level);
}

// Saving

void WorldUpgrades::Restore(const VaelLooseDustSnapshot& from) {
    // Players in saves before version 32 get at least this level of the tool belt, which means five quick
    // slots.
    constexpr int OldBeltLevel = 4;
    treeLevels.clear();
    for (auto& saved : from.upgradeTree) {
        Levels levels;
        for (auto& node : saved.nodes) {
            levels[node.id] = node.level;
            RefundOldVehicleTree(saved.player, node.id, node.level);
        }
        SetTreeLevels(saved.player, levels);
    }
    if (from.version < 32) {
        std::set<PlayerId> players{PlayerId::Host()};
        for (auto& saved : from.upgrades) players.insert(saved.player);
        for (auto& saved : from.upgradeTree) players.insert(saved.player);
        for (PlayerId player : players) {
            int& level = treeLevels[player][std::string(VaelUpgradeTree::Belt)];
            level = std::max(level, OldBeltLevel);
        }
        world.progress.MarkDirty();
    }
    treeVersion++;
}

void WorldUpgrades::Snapshot(VaelLooseDustSnapshot& to) const {
    for (auto& [player, levels] : treeLevels) {
        if (levels.empty()) continue;
        auto& saved = to.upgradeTree.emplace_back(VaelPlayerTreeSnapshot{player, {}});
        for (auto& [node, level] : levels) saved.nodes.push_back({node, level});
    }
}
