#include "screens/economy/window/InventoryPage.h"
#include "play/player/LocalPlayer.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "screens/economy/ShopPanel.h"
#include "screens/economy/window/VaelUpgradeShop.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"

namespace {

using Kit = VaelSurveyKit;

// Positions and sizes in units of the stage
constexpr float ToolsWidth = 760, SlotsX = 1000, SlotsWidth = 560, RowsY = 258, RowHeight = 58;

std::string NameOf(const ToolPtr& tool) { return std::string(VaelLoc::T(tool->displayName)); }

} // namespace

InventoryPage::InventoryPage(VaelUpgradeShop& shop) : shop(shop) {}

void InventoryPage::Build(Kit& kit, Element& page, engine::Canvas& root) {
    tools.clear();
    heading = kit.Label(page, "", 64, 168, ToolsWidth, 30, 18, Kit::White, true);
    target = kit.Caps(page, "", 564, 176, 260, 13, Kit::Amber, AlignX::Right);
    kit.Rule(page, 64, 210, 1792);
    struct Column {
        const char* caption;
        float x, width;
    };
    for (auto [caption, x, width] :
         {Column{VaelLoc::N("ITEM"), 108, 270}, Column{VaelLoc::N("WIDTH"), 394, 92},
          Column{VaelLoc::N("REACH"), 494, 82}, Column{VaelLoc::N("LOCATION"), 584, 130}})
        kit.Caps(page, VaelLoc::T(caption), x, 232, width, 12);
    kit.navigation = Navigation::None;
    for (const VaelToolOffer& offer : WorldOf(shop)->upgrades.Catalog()->tools)
        BuildTool(kit, page, offer.tool);
    preview = kit.Label(page, "", 64, 920, ToolsWidth, 24, 16, Kit::Soft);

    kit.Caps(page, VaelLoc::T("QUICK SLOTS"), SlotsX, 232, 210, 12);
    kit.Caps(page, VaelLoc::T("CLICK A SLOT TO CHOOSE IT"), SlotsX + 220, 232, 340, 11, Kit::Faint,
             AlignX::Right);
    for (int i = 0; i < int(slots.size()); i++) BuildSlot(kit, page, i);
    kit.navigation = Navigation::Automatic;
    capacity =
        kit.Stat(page, VaelLoc::T("DUST CAPACITY"), SlotsX, RowsY + 14 + 6 * RowHeight, SlotsWidth).value;
    drag.Build(kit, root);
}

void InventoryPage::BuildTool(Kit& kit, Element& page, const ToolPtr& tool) {
    Tool& line = tools.emplace_back();
    line.tool = tool;
    const std::string& id = tool->toolId;
    line.row = kit.Row(page, "Owned " + id, 64, RowsY, ToolsWidth, RowHeight, nullptr);
    Element& area = *line.row.button->Object().Get<Element>();
    line.row.title->SetText(NameOf(tool));
    line.row.title->GetElement().SetWidth(270);
    kit.Label(area, tool->buildTool ? "-" : VaelLoc::F("{0:0.#} cm", tool->cleaningWidth * 100), 330, 0, 90,
              RowHeight, 16, Kit::Soft);
    kit.Label(area,
              tool->buildTool ? std::string(VaelLoc::T("Builds")) : VaelLoc::F("{0:0.#} m", tool->reach), 430,
              0, 90, RowHeight, 16, Kit::Soft);
    line.where = kit.Label(area, "", 520, 0, 110, RowHeight, 14, Kit::Soft);
    line.equip = kit.Link(
        area, "Equip", 640, 15, 110, 15, [this, id] { shop.Equip(id, shop.TargetSlot()); }, AlignX::Right);
    line.deed = line.equip->Object().InChildren<engine::Text>();
    ElementEvents* events = toolCards.Add(
        area, [this, id] { Choose(id); }, [this, id] { shop.Equip(id, shop.TargetSlot()); });
    if (!events) return;
    events->Entered.Add([this, id](PointerEvent&) { pointedTool = id; });
    events->Left.Add([this](PointerEvent&) { pointedTool.clear(); });
    drag.Offer(*events, -1, [this, id] {
        Choose(id);
        return WorldOf(shop)->upgrades.Catalog()->Tool(id);
    });
}

void InventoryPage::BuildSlot(Kit& kit, Element& page, int i) {
    Slot& slot = slots[size_t(i)];
    std::string number = std::to_string(i + 1);
    slot.row = kit.Row(page, "Assign slot " + number, SlotsX, RowsY + RowHeight * float(i), SlotsWidth,
                       RowHeight, nullptr);
    Element& area = *slot.row.button->Object().Get<Element>();
    slot.row.title->GetElement().SetTopLeft(136, 0, 374, RowHeight);
    slot.key = kit.Label(area, number, 44, 0, 30, RowHeight, 16, Kit::Soft, true);
    slot.icon = kit.Picture(area, 92, 13, 32, 32);
    slot.clear = kit.Link(
        area, "×", 520, 12, 40, 20, [this, i] { shop.ClearSlot(i); }, AlignX::Centre);
    auto choose = [this, i] { shop.ChooseSlot(i); };
    ElementEvents* events = slotCards.Add(area, choose, choose);
    if (!events) return;
    events->Entered.Add([this, i](PointerEvent&) { pointedSlot = i; });
    events->Left.Add([this](PointerEvent&) { pointedSlot = -1; });
    drag.Offer(*events, i, [this, i] { return WorldOf(shop)->inventories.LoadoutTool(shop.Player(), i); });
    events->Dropped.Add([this, i](PointerEvent&) {
        if (!drag.tool.empty()) shop.Equip(std::string(drag.tool), i);
    });
}

void InventoryPage::Choose(std::string_view tool) {
    chosen = tool;
    Refresh();
}

void InventoryPage::Open() {
    WorldInventories& inventories = WorldOf(shop)->inventories;
    if (ToolPtr held = inventories.HeldTool(shop.Player())) chosen = held->toolId;
    for (const Tool& line : tools) {
        if (!inventories.OwnsTool(shop.Player(), chosen)) chosen = line.tool->toolId;
        if (line.tool->toolId == chosen) line.row.button->Select();
    }
}

void InventoryPage::Refresh() {
    WorldInventories& inventories = WorldOf(shop)->inventories;
    PlayerId player = shop.Player();
    int to = shop.TargetSlot(), owned = 0;
    bool saves = shop.SaveWorks();
    for (Tool& line : tools) {
        bool has = inventories.OwnsTool(player, line.tool->toolId);
        line.number = has ? ++owned : 0;
        Element& area = *line.row.button->Object().Get<Element>();
        area.Object().SetActive(has);
        if (!has) continue;
        area.SetTopLeft(64, RowsY + RowHeight * float(owned - 1), ToolsWidth, RowHeight);
        int on = inventories.LoadoutSlotOf(player, line.tool->toolId);
        line.where->SetText(on < 0 ? std::string(VaelLoc::T("STORED")) : VaelLoc::F("SLOT {0}", on + 1));
        line.where->SetColour(on < 0 ? Kit::Soft : Kit::Amber);
        line.deed->SetText(VaelLoc::T(on == to                              ? "Equipped"
                                      : on < 0                              ? VaelLoc::N("Equip")
                                      : inventories.LoadoutTool(player, to) ? VaelLoc::N("Swap")
                                                                            : VaelLoc::N("Move")));
        line.equip->SetInteractable(saves && on != to);
    }
    heading->SetText(VaelLoc::F("TOOLS  <size=14><color=#8DA0B5>{0} owned</color></size>", owned));
    target->SetText(VaelLoc::F("TARGET: SLOT {0}", to + 1));
    capacity->SetText(VaelLoc::F("{0:0.##} kg", inventories.Capacity(player)));
    for (int i = 0; i < int(slots.size()); i++) {
        Slot& slot = slots[size_t(i)];
        bool locked = i >= shop.Unlocked();
        ToolPtr tool = locked ? nullptr : inventories.LoadoutTool(player, i);
        slot.row.title->SetText(locked ? VaelLoc::T("Add in SUIT")
                                : tool ? VaelLoc::T(tool->displayName)
                                       : VaelLoc::T("Empty slot"));
        slot.key->SetColour(locked ? Kit::Faint.WithAlpha(0.5f) : i == to ? Kit::Amber : Kit::Soft);
        ShowPicture(*slot.icon, tool ? tool->icon : std::string(), tool ? tool->iconRotation : 0);
        slot.clear->Object().SetActive(tool != nullptr);
        slot.clear->SetInteractable(saves);
    }
}

void InventoryPage::Animate() {
    for (const Tool& line : tools) {
        if (line.number) Kit::MarkRow(line.row, line.tool->toolId == chosen, line.number);
    }
    for (int i = 0; i < int(slots.size()); i++) {
        bool picked = i == shop.TargetSlot() || (!drag.tool.empty() && i == pointedSlot);
        Kit::MarkRow(slots[size_t(i)].row, picked, i + 1, i >= shop.Unlocked());
    }
    preview->SetText(Preview());
}

/// Returns what would happen if the player equipped the tool that they point at, or otherwise the chosen one.
std::string InventoryPage::Preview() const {
    WorldInventories& inventories = WorldOf(shop)->inventories;
    PlayerId player = shop.Player();
    ToolPtr tool = WorldOf(shop)->upgrades.Catalog()->Tool(pointedTool.empty() ? chosen : pointedTool);
    int to = pointedSlot < 0 ? shop.TargetSlot() : pointedSlot;
    if (!tool || to >= shop.Unlocked()) return {};
    int on = inventories.LoadoutSlotOf(player, tool->toolId);
    if (on == to) return std::string(VaelLoc::T("Already in this slot"));
    ToolPtr there = inventories.LoadoutTool(player, to);
    if (!there)
        return std::string(VaelLoc::T(tool->buildTool ? "Ready to build" : VaelLoc::N("Ready to clean")));
    return on < 0 ? VaelLoc::F("{0} returns to storage", NameOf(there))
                  : VaelLoc::F("Swaps with {0}", NameOf(there));
}
