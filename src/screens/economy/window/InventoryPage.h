#pragma once
#include "screens/economy/ShopKit.h"
#include "screens/economy/ToolDrag.h"
#include "ui/survey/VaelSurveyKit.h"

#include <array>

class VaelUpgradeShop;

/// The page of the shop window that shows which tools the player owns, and which are on their belt. It
/// belongs to that window.
class InventoryPage {
public:
    explicit InventoryPage(VaelUpgradeShop& shop);

    void Build(VaelSurveyKit& kit, Element& page, engine::Canvas& root);
    void Refresh();
    void Animate();
    void Open(); ///< chooses a tool; call this when the page opens
    void EndDrag() { drag.End(); }

private:
    using Kit = VaelSurveyKit;
    struct Tool {
        ToolPtr tool;
        Kit::RowView row;
        Ref<engine::Text> where, deed;
        Ref<engine::Button> equip;
        int number = 0; ///< place among the owned tools, from 1; 0: not owned
    };
    struct Slot {
        Kit::RowView row;
        Ref<engine::Text> key;
        Ref<engine::Image> icon;
        Ref<engine::Button> clear;
    };

    void BuildTool(Kit& kit, Element& page, const ToolPtr& tool);
    void BuildSlot(Kit& kit, Element& page, int index);
    void Choose(std::string_view tool);
    std::string Preview() const;

    VaelUpgradeShop& shop;
    ShopCards toolCards, slotCards;
    ToolDrag drag;
    std::vector<Tool> tools;
    std::array<Slot, 6> slots;
    std::string chosen;   ///< id of a tool
    int pointedSlot = -1; ///< the slot under the pointer; −1: none
    std::string pointedTool;
    Ref<engine::Text> heading, target, preview, capacity;
};
