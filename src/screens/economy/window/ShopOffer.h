#pragma once
#include "rules/economy/VaelUpgradeTree.h"
#include "rules/tools/VaelToolDefinition.h"
#include "screens/economy/window/VaelShopConceptIcon.h"

#include <optional>
#include <string>
#include <vector>

class VaelUpgradeCatalog;

/// A line of the shop window: what is sold, and what can only be tried.
struct ShopOffer {
    enum class Kind : uint8_t { Tool, Gear, Vehicle, Container, Concept };
    /// The first four are those of the equipment table.
    enum Category : uint8_t { Tools, Vehicles, Containers, BaseEquipment, Suit };
    static constexpr int Categories = 5;

    Kind kind;
    Category category;
    std::string name; ///< English
    int row = -1;     ///< of the equipment table, by its category; none: it can't be tried
    ToolPtr tool;     ///< or the one whose container it is
    const VaelUpgradeTree::Node* gear = nullptr;
    std::string picture;                               ///< path of its sprite
    float turn = 0;                                    ///< of the picture, in degrees
    std::optional<VaelShopConceptIcon::Symbol> symbol; ///< where there is no picture
    std::string_view type;                             ///< of a concept, in English capitals

    /// Only in test mode are all of them shown.
    bool Sold() const { return kind == Kind::Tool || kind == Kind::Gear; }

    static std::vector<ShopOffer> All(const VaelUpgradeCatalog& catalog);
};
