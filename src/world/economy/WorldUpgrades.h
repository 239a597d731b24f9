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

    /// What the shop sells; none in a world without shop.
    const VaelUpgradeCatalog* Catalog() const;

    /// How many levels of a node the player owns. A container's level is its tier.
    int TreeLevel(PlayerId player, std::string_view node) const;
    int TreeMaxLevel(const VaelUpgradeTree::Node& node) const;
    bool TreeRequirementsMet(PlayerId player, const VaelUpgradeTree::Node& node) const;
    /// Whether the node improves a tool that the player doesn't own.
    bool TreeToolMissing(PlayerId player, const VaelUpgradeTree::Node& node) const;
    /// The levels owned in the whole tree except its core, without the suit's gear.
    int TreeLevelsOwned(PlayerId player) const;
    int TreeLevelsTotal() const;
    /// Rises whenever levels may have changed, for those who keep what follows from them.
    int TreeVersion() const { return treeVersion; }
    void RaiseTreeLevel(PlayerId player, std::string_view node);
    /// Replaces a player's levels by those of a save or the host, as far as the tree knows them.
    void SetTreeLevels(PlayerId player, const Levels& levels);

    /// Pays back an upgrade of an older save that now belongs to vehicles.
    void RefundOldVehicleTree(PlayerId player, std::string_view node, int level);
    /// What was paid back and not announced yet. Whoever asks announces it.
    Decimal TakeVehicleTreeRefund() { return std::exchange(vehicleTreeRefund, 0); }

    // What the next level costs this player; none when there is nothing to buy.
    std::optional<Decimal> TreePrice(PlayerId player, std::string_view node) const;
    std::optional<Decimal> ContainerPrice(PlayerId player, std::string_view tool) const;
    std::optional<Decimal> ToolPrice(PlayerId player, std::string_view tool) const;
    Decimal PriceMultiplier(PlayerId player) const; ///< of tools and containers
    Decimal Discounted(PlayerId player, const Decimal& price) const;

    // What the levels do
    float CleaningWidthMultiplier(PlayerId player) const;
    float CleaningDepthMultiplier(PlayerId player) const;
    float CleaningReachBonus(PlayerId player) const; ///< metres
    bool AutoPacks(PlayerId player) const;           ///< a full container packs itself into a capsule
    float MoveSpeedMultiplier(PlayerId player) const;
    float JumpMultiplier(PlayerId player) const;
    int HelmetLampLevel(PlayerId player) const;
    float DepositTimeMultiplier(PlayerId player) const;
    float ThrowMultiplier(PlayerId player) const;
    int JetpackBoosts(PlayerId player) const; ///< between two landings; 0 without a jetpack
    bool HasGravityBoots(PlayerId player) const;

    bool IsBrush(std::string_view tool) const; ///< sold, for cleaning, and not the starter
    bool OwnsBetterBrush(PlayerId player) const;

    // All that a player owns, for crewmates
    std::vector<PlayerId> Players() const; ///< who own anything
    VaelUpgradeState PlayerUpgradeState(PlayerId player) const;
    /// Takes over what the host knows. Tools that the player doesn't own leave the belt.
    void SetPlayerUpgradeState(PlayerId player, const VaelUpgradeState& state);

    /// After a purchase: saves the world and tells everybody.
    void CommitUpgrade(PlayerId player);

    /// "I" to "V", then digits.
    static std::string Roman(int level);

    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

    Event<PlayerId> Changed; ///< a player has bought something

private:
    VaelWorld& world;
    std::map<PlayerId, Levels> treeLevels;
    int treeVersion = 0;
    Decimal vehicleTreeRefund;
};
