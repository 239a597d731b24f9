#pragma once
#include "Game.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The table of all upgrades that are bought level by level. Texts are English and translated where they are
/// shown.
class VaelUpgradeTree {
public:
    enum class Branch { Core, Containers, Cleaning, Suit, Logistics, Economy };
    static std::string_view BranchName(Branch branch);

    /// The icon of a node. Those from `Motor` on belong to vehicle upgrades.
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
        bool requiresAny = false;                   ///< one of them is enough
        std::string_view tool;                      ///< whose container it is; empty for other nodes
        bool capstone = false;                      ///< the last one of its branch
        std::string (*effect)(int level) = nullptr; ///< what a level does, translated; none for containers

        int MaxLevel() const {
            return branch == Branch::Core ? 1 : int(prices.size());
        } ///< but see `TreeMaxLevel`
    };

    static std::span<const Node> Nodes(); ///< of the tree, in the order in which it is shown
    static std::span<const Node> Gear();  ///< of the suit, sold beside the tools
    static const Node* Find(std::string_view id);

    /// What the levels of a vehicle's node cost while vehicles still had some in this tree; 0 for any other
    /// id.
    static int OldTreeRefund(std::string_view id, int level);

    static constexpr std::string_view Belt = "gear.belt", Jetpack = "gear.jetpack", Boots = "gear.boots";
    static constexpr int JetpackBaseBoosts = 1; ///< more than the jetpack has levels

    /// "+15%"
    static std::string Pct(float share);
};
