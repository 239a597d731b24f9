#pragma once
#include "Game.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The table of the upgrades that players buy for themselves, level by level. Titles and summaries are
/// English and are translated where they are shown.
class VaelUpgradeTree {
public:
    enum class Branch { Core, Containers, Cleaning, Suit, Logistics, Economy };
    static std::string_view BranchName(Branch branch);

    /// The icon of a node. Those from `Motor` on are for vehicle upgrades; none uses `Sweepers`.
    enum class Glyph {
        Core,
        Container,
        Compactor,
        AutoPack,
        Width,
        Depth,
        Reach,
        Surge,
        Stride,
        Jump,
        Exo,
        Transfer,
        Tether,
        Throw,
        Express,
        Payout,
        Discount,
        Bounty,
        Exchange,
        Lamp,
        Motor,
        Hopper,
        Unload,
        Sweepers,
        Floodlight,
        Turbo,
        Cruise,
        Suction
    };

    struct Requirement {
        std::string_view node;
        int level;
    };

    struct Node {
        std::string_view id; ///< in saves and messages
        std::string_view title, summary;
        Branch branch;
        Glyph glyph;
        std::vector<int> prices; ///< dollars of each level; none for the core and for containers
        std::vector<Requirement> requirements;
        bool requiresAny = false; ///< one of the requirements is enough
        std::string_view tool;    ///< the tool whose container it enlarges; empty for other nodes
        bool capstone = false;    ///< the last one of its branch
        /// What the node does at a level, translated; null for containers.
        std::string (*effect)(int level) = nullptr;

        /// `WorldUpgrades::TreeMaxLevel` also covers the containers, which have no prices here.
        int MaxLevel() const { return branch == Branch::Core ? 1 : int(prices.size()); }
    };

    static std::span<const Node> Nodes(); ///< the tree's nodes, in the order in which they are shown
    static std::span<const Node> Gear();  ///< gear for the suit, which is sold beside the tools
    static const Node* Find(std::string_view id);

    /// The refund for a vehicle upgrade that an old save has in this tree; 0 for any other id.
    static int OldTreeRefund(std::string_view id, int level);

    static constexpr std::string_view Belt = "gear.belt", Jetpack = "gear.jetpack", Boots = "gear.boots";
    static constexpr int JetpackBaseBoosts = 1; ///< boosts per jump, besides one for each level

    /// A share as a text such as "+15%".
    static std::string Pct(float share);
};
