#include "screens/economy/VaelUpgradeTreeUI.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "play/player/LocalPlayer.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "screens/economy/ShopKit.h"
#include "ui/graphics/VaelTreeGlyph.h"
#include "ui/workshop/VaelWorkshopPop.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>

namespace {

using Pad = VaelInput::PadButton;
using Kit = VaelWorkshopKit;

// Sizes in units of the stage
constexpr float MainHeight = 790, BayWidth = 1120, BayHeight = 714, Margin = 16;

std::string Mark(bool met) {
    return Format("<color={}>{}</color>   ", met ? Kit::GreenHex : Kit::RedHex,
                  VaelLoc::T(met ? "READY" : VaelLoc::N("NEEDED")));
}

} // namespace

PlayerId VaelUpgradeTreeUI::Player() const { return PlayerId(Object().Get<VaelDustInventory>()->playerId); }

void VaelUpgradeTreeUI::OnOpened() {
    ShopScreen::OnOpened();
    opened = true;
    UiKit::Sounds()(VaelSound::UiClick, 0.8f);
}

// Building the screen

void VaelUpgradeTreeUI::Build() {
    Kit kit;
    rows.clear();
    auto plates = panel.Build(kit, Stage(), VaelLoc::T("UPGRADES"), MainHeight,
                              {shop_keys::Act.Label(), [this] { InstallPicked(); }});
    kit.Caps(plates.title, VaelLoc::T("INSTALLED"), 584, 34, 552, 13, Kit::Muted(), AlignX::Right);
    progress = kit.Head(plates.title, "", 584, 56, 552, 50, 34, Kit::Cream(), AlignX::Right);

    Element& list = kit.Plate(Stage(), "Upgrades list", ShopPanel::Left, ShopPanel::MainY,
                              ShopPanel::LeftWidth, MainHeight, true);
    Element& bay = kit.Socket(list, 24, 52, BayWidth, BayHeight).GetElement();
    float x = 40;
    kit.navigation = Navigation::None; // tabs have keys of their own
    for (int i = 1; i < Branches; i++) {
        tabs[size_t(i)] = kit.Tab(list, VaelLoc::T(VaelUpgradeTree::BranchName(Branch(i))), x, 22,
                                  [this, i] { ShowBranch(Branch(i)); });
        x += tabs[size_t(i)].rect->RectSize().x - 4;
    }
    kit.navigation = Navigation::Automatic;
    for (const Node& node : VaelUpgradeTree::Nodes()) {
        if (node.branch != Branch::Core) BuildRow(kit, bay, node);
    }
    kit.KeyRow(
        Stage(),
        []() -> Kit::Hints {
            std::string act = shop_keys::Act.Label();
            std::vector<std::string> leave{VaelInput::Interact.Label(), VaelInput::Back.Label()};
            if (VaelInput::UsingGamepad())
                return {{{VaelInput::P(Pad::Up), VaelInput::P(Pad::Down)}, VaelLoc::T("Choose")},
                        {{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}, VaelLoc::T("Branches")},
                        {{act}, VaelLoc::T("Install")},
                        {leave, VaelLoc::T("Leave")}};
            return {{{"W", "S"}, VaelLoc::T("Choose")},
                    {{"A", "D"}, VaelLoc::T("Branches")},
                    {{act}, VaelLoc::T("Install")},
                    {leave, VaelLoc::T("Leave")}};
        },
        1016);
    opened = true;
}

void VaelUpgradeTreeUI::BuildRow(Kit& kit, Element& bay, const Node& node) {
    Row& row = rows.emplace_back();
    row.node = &node;
    const VaelUpgradeCatalog* catalog = WorldOf(*this)->upgrades.Catalog();
    if (!node.tool.empty() && catalog) row.tool = catalog->Tool(node.tool);
    std::string_view name = row.tool ? VaelLoc::T(row.tool->displayName) : VaelLoc::T(node.title);
    row.Build(kit, bay, node.id, name, VaelLoc::T(node.summary), node.glyph, 5);
    if (row.tool) row.ShowIcon(kit, row.tool->icon, row.tool->iconRotation);
    std::string id(node.id);
    shopCards.Add(
        row.plate->GetElement(), [this, id] { Pick(id); }, OncePerPress([this] { InstallPicked(); }));
}

// Updating what it shows

void VaelUpgradeTreeUI::Refresh() {
    VaelWorld* world = WorldOf(*this);
    if (!world) return;
    const WorldUpgrades& upgrades = world->upgrades;
    for (Row& row : rows) {
        row.level = upgrades.TreeLevel(Player(), row.node->id);
        row.most = upgrades.TreeMaxLevel(*row.node);
        row.open = upgrades.TreeRequirementsMet(Player(), *row.node) &&
                   !upgrades.TreeToolMissing(Player(), *row.node);
        row.price = upgrades.TreePrice(Player(), row.node->id);
        bool forSale = row.level < row.most && row.open && row.price;
        row.SetPrice(forSale ? row.price : std::nullopt, forSale && world->money.Balance() >= *row.price,
                     row.level >= row.most ? VaelLoc::T("MAX")
                     : row.open            ? "—"
                                           : VaelLoc::T("LOCKED"));
    }
    progress->SetText(
        Format("{} / {}", upgrades.TreeLevelsOwned(Player()), std::max(1, upgrades.TreeLevelsTotal())));
    if (std::exchange(opened, false)) return ShowBranch(branch);
    ShowDetails();
}

void VaelUpgradeTreeUI::ShowDetails() {
    const Row* row = Picked();
    if (!row) return;
    const Node& node = *row->node;
    const Decimal& money = WorldOf(*this)->money.Balance();
    bool tooDear = row->price && money < *row->price;
    ShopDetails details;
    details.category = VaelLoc::T(VaelUpgradeTree::BranchName(node.branch));
    if (node.capstone) details.category += "  ·  " + std::string(VaelLoc::T("CAPSTONE"));
    details.name = VaelLoc::T(node.title);
    details.summary = VaelLoc::T(node.summary);
    if (row->tool) {
        details.picture = row->tool->icon;
        details.turn = row->tool->iconRotation;
    } else {
        details.sign = node.glyph;
    }
    details.dim = !row->open && row->level == 0;
    std::string price = row->price ? shop_text::Price(*row->price) : "—";
    details.stats = {
        {std::string(VaelLoc::C("upgrade tier", "LEVEL")),
         row->most <= 1 ? std::string(VaelLoc::T(row->level < 1 ? "Not installed" : "Installed"))
                        : Format("{} / {}", row->level, row->most)},
        {std::string(VaelLoc::T("NOW")), row->level == 0 ? "—" : Effect(*row, row->level)},
        {std::string(VaelLoc::T("NEXT")), row->level < row->most ? Effect(*row, row->level + 1) : "—"},
        {std::string(VaelLoc::T("COST")),
         tooDear ? Format("<color={}>{}</color>", Kit::RedHex, price) : price}};
    details.needs = Requirements(*row);
    details.action = ActionLabel(*row);
    details.ready = CanInstall(*row);
    details.saveFailed = !WorldOf(*this)->progress.MayChange();
    details.hintIsError = row->level < row->most && row->open && tooDear;
    if (details.hintIsError)
        details.hint = shop_text::TooLittle(*row->price - money);
    else if (details.ready)
        details.hint = VaelLoc::F("Leaves {0} in team funds.", shop_text::Price(money - *row->price));
    panel.Show(details, money);
}

std::string VaelUpgradeTreeUI::Effect(const Row& row, int level) const {
    if (row.tool) {
        const WorldInventories& inventories = WorldOf(*this)->inventories;
        return VaelLoc::F("Holds {0:0.##} kg", inventories.ContainerCapacityAtTier(*row.tool, level) *
                                                   inventories.ContainerCapacityMultiplier(Player()));
    }
    return row.node->effect ? row.node->effect(level) : "—";
}

std::string VaelUpgradeTreeUI::Requirements(const Row& row) const {
    const WorldUpgrades& upgrades = WorldOf(*this)->upgrades;
    const Node& node = *row.node;
    std::string text;
    auto line = [&](bool met, std::string_view what) {
        if (!text.empty()) text += '\n';
        text += Mark(met) + std::string(what);
    };
    if (row.tool)
        line(!upgrades.TreeToolMissing(Player(), node),
             VaelLoc::F("Own the {0}", VaelLoc::Lower(VaelLoc::T(row.tool->displayName))));
    if (node.requiresAny && node.requirements.size() > 1) {
        line(upgrades.TreeRequirementsMet(Player(), node), VaelLoc::T("Any container upgrade"));
    } else {
        for (auto& [id, level] : node.requirements) {
            const Node* needed = VaelUpgradeTree::Find(id);
            if (!needed || needed->branch == Branch::Core) continue;
            std::string name(VaelLoc::T(needed->title));
            if (needed->MaxLevel() > 1) name += " " + WorldUpgrades::Roman(level);
            line(upgrades.TreeLevel(Player(), id) >= level, name);
        }
    }
    if (text.empty()) line(true, VaelLoc::T("Collector Uplink"));
    return text;
}

std::string VaelUpgradeTreeUI::ActionLabel(const Row& row) const {
    const WorldUpgrades& upgrades = WorldOf(*this)->upgrades;
    if (row.level >= row.most) return std::string(VaelLoc::T("FULLY UPGRADED"));
    if (upgrades.TreeToolMissing(Player(), *row.node)) return std::string(VaelLoc::T("BUY THE TOOL FIRST"));
    if (!row.open) return std::string(VaelLoc::T("LOCKED"));
    if (!WorldOf(*this)->progress.MayChange()) return std::string(VaelLoc::T("SAVE UNAVAILABLE"));
    std::string price = row.price ? shop_text::Price(*row.price) : std::string();
    if (row.most > 1) return VaelLoc::F("INSTALL LEVEL {0}  {1}", WorldUpgrades::Roman(row.level + 1), price);
    return VaelLoc::F("INSTALL  {0}", price);
}

void VaelUpgradeTreeUI::Animate() {
    for (int i = 1; i < Branches; i++) Kit::MarkTab(tabs[size_t(i)], Branch(i) == branch);
    const Row* picked = Picked();
    for (Row& row : rows) {
        if (row.node->branch != branch) continue;
        bool locked = !row.open && row.level < row.most;
        row.Mark(&row == picked, locked);
    }
}

// Choosing and buying

VaelUpgradeTreeUI::Row* VaelUpgradeTreeUI::Picked() {
    auto found =
        std::ranges::find(rows, pickedIn[size_t(branch)], [](const Row& row) { return row.node->id; });
    return found == rows.end() ? nullptr : &*found;
}

const VaelUpgradeTreeUI::Row* VaelUpgradeTreeUI::FirstToInstall(Branch in) const {
    const Row* first = nullptr;
    for (const Row& row : rows) {
        if (row.node->branch != in) continue;
        if (CanInstall(row)) return &row;
        if (!first) first = &row;
    }
    return first;
}

bool VaelUpgradeTreeUI::CanInstall(const Row& row) const {
    return row.level < row.most && row.open && row.price && WorldOf(*this)->money.Balance() >= *row.price &&
           WorldOf(*this)->progress.MayChange();
}

void VaelUpgradeTreeUI::ShowBranch(Branch to) {
    if (std::exchange(branch, to) != to) panel.Clear();
    auto count = size_t(std::ranges::count(rows, branch, [](const Row& row) { return row.node->branch; }));
    float y = Margin, height = UpgradeRow::Share(BayHeight - 2 * Margin, count);
    for (Row& row : rows) {
        bool shown = row.node->branch == branch;
        row.plate->Object().SetActive(shown);
        if (shown) {
            row.Place(y, height);
            y += height + UpgradeRow::Gap;
        }
    }
    if (!Picked()) {
        if (const Row* first = FirstToInstall(branch)) pickedIn[size_t(branch)] = first->node->id;
    }
    if (Row* row = Picked()) ShopCards::Focus(row->plate->GetElement());
    ShowDetails();
}

void VaelUpgradeTreeUI::StepBranch(int step) {
    ShowBranch(Branch(FloorMod(int(branch) - 1 + step, Branches - 1) + 1));
}

bool VaelUpgradeTreeUI::Pick(std::string_view id) {
    const Node* node = VaelUpgradeTree::Find(id);
    if (!node || node->branch == Branch::Core) return false;
    std::string& picked = pickedIn[size_t(node->branch)];
    if (picked != id) {
        picked = id;
        panel.Clear();
    }
    if (node->branch != branch)
        ShowBranch(node->branch);
    else
        ShowDetails();
    return true;
}

void VaelUpgradeTreeUI::InstallPicked() {
    const Row* row = Picked();
    if (!row || !CanInstall(*row)) return UiKit::Sounds()(VaelSound::UiError, 0.8f);
    Answer bought = WorldOf(*this)->purchases.TryPurchaseTreeNode(Player(), row->node->id, row->level);
    panel.Say(bought.Text(), !bought, MessageSeconds);
    UiKit::Sounds()(bought ? VaelSound::Purchase : VaelSound::UiError, bought ? 1 : 0.8f);
    Refresh();
}

void VaelUpgradeTreeUI::ReadKeys() {
    // The rows fill the width, so left and right are free to change the tab.
    if (VaelInput::Pressed(Pad::LB) || VaelInput::Pressed(Pad::Left)) StepBranch(-1);
    if (VaelInput::Pressed(Pad::RB) || VaelInput::Pressed(Pad::Right)) StepBranch(1);
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (!keys) return;
    if (keys->Pressed(Key::A) || keys->Pressed(Key::Left)) StepBranch(-1);
    if (keys->Pressed(Key::D) || keys->Pressed(Key::Right)) StepBranch(1);
}
