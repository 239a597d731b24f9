#pragma once
#include "screens/economy/ShopKit.h"
#include "screens/economy/ToolDrag.h"
#include "ui/survey/VaelSurveyKit.h"

#include <array>

class VaelUpgradeShop;

/// The shop window's page that shows which tools the player owns, and which are on their belt. Part of its
/// window.
class InventoryPage {
public:
    explicit InventoryPage(VaelUpgradeShop& shop);

    void Build(VaelSurveyKit& kit, Element& page, engine::Canvas& root);
    void Refresh();
    void Animate();
    void Open(); ///< also chooses a tool
    void EndDrag() { drag.End(); }

private:
    using Kit = VaelSurveyKit;
    struct Tool {
        ToolPtr tool;
        Kit::RowView row;
        Ref<engine::Text> where, deed;
        Ref<engine::Button> equip;
        int number = 0; ///< among the owned tools; 0: not owned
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
    int pointedSlot = -1; ///< the slot under the pointer
    std::string pointedTool;
    Ref<engine::Text> heading, target, preview, capacity;
};
