#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "rules/economy/VaelUpgradeState.h"
#include "rules/economy/VaelUpgradeTree.h"
#include "services/crew/PlayerId.h"
#include "world/Topic.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

class VaelUpgradeCatalog;
class VaelWorld;
struct VaelLooseDustSnapshot;

/// What each player has bought in the upgrade tree, what the next level costs, and what the levels change in
/// play. Players and nodes are named by id. Owned by the world; main thread only.
class WorldUpgrades : public Topic {
public:
    using Levels = std::map<std::string, int, std::less<>>; ///< by node id

    explicit WorldUpgrades(VaelWorld& world);

    /// What the shop sells; null in a world without a shop.
    const VaelUpgradeCatalog* Catalog() const;

    /// How many levels of a node the player owns. A container's level is its tier.
    int TreeLevel(PlayerId player, std::string_view node) const;
    int TreeMaxLevel(const VaelUpgradeTree::Node& node) const;
    bool TreeRequirementsMet(PlayerId player, const VaelUpgradeTree::Node& node) const;
    /// Whether the node improves a tool that the player doesn't own.
    bool TreeToolMissing(PlayerId player, const VaelUpgradeTree::Node& node) const;
    /// How many levels of the tree the player owns, without its core and the suit's gear.
    int TreeLevelsOwned(PlayerId player) const;
    int TreeLevelsTotal() const;
    /// Rises when levels in the tree change; for containers, it may stay the same. Callers that store an
    /// effect compare it, to know when to compute the effect again.
    int TreeVersion() const { return treeVersion; }
    void RaiseTreeLevel(PlayerId player, std::string_view node);
    /// Replaces the player's levels in the tree, except those of containers. Ids that the tree doesn't have
    /// are left out.
    void SetTreeLevels(PlayerId player, const Levels& levels);

    /// Refunds an upgrade from an older save that players now buy for each vehicle instead. Does nothing for
    /// any other node.
    void RefundOldVehicleTree(PlayerId player, std::string_view node, int level);
    /// Returns what was refunded since the last call; the caller shows it to the player.
    Decimal TakeVehicleTreeRefund() { return std::exchange(vehicleTreeRefund, 0); }

    // Dollars for the player's next level, or for the tool; none if there is nothing to buy.
    std::optional<Decimal> TreePrice(PlayerId player, std::string_view node) const;
    std::optional<Decimal> ContainerPrice(PlayerId player, std::string_view tool) const;
    std::optional<Decimal> ToolPrice(PlayerId player, std::string_view tool) const;
    Decimal PriceMultiplier(PlayerId player) const; ///< factor on the prices of tools and containers
    Decimal Discounted(PlayerId player, const Decimal& price) const; ///< a price times that factor

    // What the levels do
    float CleaningWidthMultiplier(PlayerId player) const;
    float CleaningDepthMultiplier(PlayerId player) const;
    float CleaningReachBonus(PlayerId player) const; ///< metres
    bool AutoPacks(PlayerId player) const;           ///< whether a full container packs itself into a capsule
    float MoveSpeedMultiplier(PlayerId player) const;
    float JumpMultiplier(PlayerId player) const;
    int HelmetLampLevel(PlayerId player) const;
    float DepositTimeMultiplier(PlayerId player) const;
    float ThrowMultiplier(PlayerId player) const;
    int JetpackBoosts(PlayerId player) const; ///< how many there are in one jump; 0 without a jetpack
    bool HasGravityBoots(PlayerId player) const;

    /// Whether the shop sells this tool for cleaning; false for the starter tool.
    bool IsBrush(std::string_view tool) const;
    /// Whether the player owns such a brush, or has a larger container for any tool.
    bool OwnsBetterBrush(PlayerId player) const;

    // What each player owns, as it is sent to crewmates
    std::vector<PlayerId> Players() const; ///< all who may own something
    VaelUpgradeState PlayerUpgradeState(PlayerId player) const;
    /// Replaces what the player owns by the host's record. Tools that they don't own are taken off their tool
    /// belt.
    void SetPlayerUpgradeState(PlayerId player, const VaelUpgradeState& state);

    /// Saves the world after a purchase, and raises `Changed`.
    void CommitUpgrade(PlayerId player);

    /// "I" to "V"; any other level in digits.
    static std::string Roman(int level);

    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

    Event<PlayerId> Changed; ///< what this player owns has changed

private:
    VaelWorld& world;
    std::map<PlayerId, Levels> treeLevels;
    int treeVersion = 0;
    Decimal vehicleTreeRefund;
};
