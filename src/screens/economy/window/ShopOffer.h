#pragma once
#include "rules/economy/VaelUpgradeTree.h"
#include "rules/tools/VaelToolDefinition.h"
#include "screens/economy/window/VaelShopConceptIcon.h"

#include <optional>
#include <string>
#include <vector>

class VaelUpgradeCatalog;

/// A row of the shop window: something that it sells, or equipment that it shows only in test mode.
struct ShopOffer {
    enum class Kind : uint8_t { Tool, Gear, Vehicle, Container, Concept };
    /// The first four are in the order of the categories of `VaelPrototypeCatalog::Get`.
    enum Category : uint8_t { Tools, Vehicles, Containers, BaseEquipment, Suit };
    static constexpr int Categories = 5;

    Kind kind;
    Category category;
    std::string name; ///< English
    int row = -1;     ///< in `VaelPrototypeCatalog`, within its category; −1: it can't be tried
    ToolPtr tool;     ///< the tool, or the one whose container this is
    const VaelUpgradeTree::Node* gear = nullptr;
    std::string picture;                               ///< path of its sprite
    float turn = 0;                                    ///< of the picture, in degrees
    std::optional<VaelShopConceptIcon::Symbol> symbol; ///< shown if there is no picture
    std::string_view type;                             ///< what kind of concept it is, in English capitals

    /// Whether it is for sale. The others are only shown in test mode.
    bool Sold() const { return kind == Kind::Tool || kind == Kind::Gear; }

    static std::vector<ShopOffer> All(const VaelUpgradeCatalog& catalog);
};
