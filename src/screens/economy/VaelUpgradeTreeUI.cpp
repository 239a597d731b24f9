#include "screens/economy/VaelUpgradeTreeUI.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Sprite.h"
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

using Kit = VaelWorkshopKit;

// In units of the frame
constexpr float Left = 64, LeftWidth = 1168, RightX = 1272, RightWidth = 584, MainY = 170, MainHeight = 790;
constexpr float BayWidth = 1120, BayHeight = 714, RowWidth = 1088, RowHeight = 50, RowStep = 58;

constexpr double MessageSeconds = 4;
constexpr Colour Dimmed{1, 1, 1, 0.45f};

std::string Mark(bool met) {
    return Format("<color={}>{}</color>   ", met ? Kit::GreenHex : Kit::RedHex,
                  VaelLoc::T(met ? "READY" : "NEEDED"));
}

} // namespace

VaelWorld* VaelUpgradeTreeUI::World() const {
    auto* inventory = Object().Get<VaelDustInventory>();
    return inventory ? inventory->World() : nullptr;
}

PlayerId VaelUpgradeTreeUI::Player() const { return PlayerId(Object().Get<VaelDustInventory>()->playerId); }

// ---- what is on the stage

void VaelUpgradeTreeUI::Build() {
    Kit kit;
    rows.clear();
    Element& title = kit.Plate(Stage(), "Title", Left, 36, LeftWidth, 114, true);
    kit.Head(title, VaelLoc::T("UPGRADES"), 32, 44, 584, 60, 50);
    kit.Caps(title, VaelLoc::T("INSTALLED"), 584, 34, 552, 13, Kit::Muted(), AlignX::Right);
    progress = kit.Head(title, "", 584, 56, 552, 50, 34, Kit::Cream(), AlignX::Right);
    Element& funds = kit.Plate(Stage(), "Team funds", RightX, 36, RightWidth, 114, true);
    kit.Coin(funds, 32, 31);
    balance = kit.Head(funds, "", 98, 45, 454, 60, 46);
    Kit::GoldText(*balance);

    Element& list = kit.Plate(Stage(), "Upgrades list", Left, MainY, LeftWidth, MainHeight, true);
    Element& bay = kit.Socket(list, 24, 52, BayWidth, BayHeight).GetElement();
    float x = 40;
    for (int i = 1; i < Branches; i++) {
        tabs[size_t(i)] = kit.Tab(list, VaelLoc::T(VaelUpgradeTree::BranchName(Branch(i))), x, 22,
                                  [this, i] { ShowBranch(Branch(i)); });
        x += tabs[size_t(i)].rect->RectSize().x - 4;
    }
    std::array<int, Branches> places{};
    for (const Node& node : VaelUpgradeTree::Nodes()) {
        if (node.branch != Branch::Core) BuildRow(kit, bay, node, places[size_t(node.branch)]++);
    }
    BuildDetails(kit);
    kit.KeyRow(
        Stage(),
        []() -> Kit::Hints {
            std::string leave = VaelInput::Interact.Label();
            if (VaelInput::UsingGamepad())
                return {{{"LB", "RB"}, VaelLoc::T("Branches")},
                        {{"A"}, VaelLoc::T("Install")},
                        {{leave}, VaelLoc::T("Leave")}};
            return {{{"W", "S"}, VaelLoc::T("Choose")},
                    {{"A", "D"}, VaelLoc::T("Branches")},
                    {{std::string(VaelLoc::T("ENTER"))}, VaelLoc::T("Install")},
                    {{leave}, VaelLoc::T("Leave")}};
        },
        1016);
    opened = true;
}

void VaelUpgradeTreeUI::BuildRow(Kit& kit, Element& bay, const Node& node, int place) {
    Row& row = rows.emplace_back();
    row.node = &node;
    row.plate = kit.Label(bay, 16, 16 + RowStep * float(place), RowWidth, RowHeight);
    Element& plate = row.plate->GetElement();
    plate.Object().SetName("Upgrade " + std::string(node.id));

    const VaelUpgradeCatalog* catalog = World()->upgrades.Catalog();
    if (!node.tool.empty() && catalog) row.tool = catalog->Tool(node.tool);
    if (row.tool) {
        row.icon = kit.Picture(plate, 12, 7, 36, 36);
        row.icon->SetSprite(Resources::Load<Sprite>(row.tool->icon));
        row.icon->GetElement().SetTurn(row.tool->iconRotation);
    } else {
        row.glyph = kit.Part<VaelTreeGlyph>(plate, "Glyph");
        row.glyph->GetElement().SetTopLeft(14, 9, 32, 32);
        row.glyph->SetKind(node.glyph);
        row.glyph->SetTakesPointer(false);
    }
    std::string_view name =
        row.tool ? VaelLoc::T(std::string_view(row.tool->displayName)) : VaelLoc::T(node.title);
    row.title =
        kit.Text(plate, name, 62, 0, 696, RowHeight, 20, Kit::Cream(), nullptr, AlignX::Left, AlignY::Middle);
    row.title->SetWrap(false);
    row.pips = kit.Pips(plate, 788, 19, 5);
    row.tag = kit.Tag(plate);
    row.tag.rect->SetPlace({.lowAnchor = {1, 0.5f},
                            .highAnchor = {1, 0.5f},
                            .pivot = {1, 0.5f},
                            .position = {-8, 0},
                            .size = row.tag.rect->Place().size});
    row.state = kit.Caps(plate, "", 928, 15, 144, 14, Kit::Muted(), AlignX::Right);

    std::string id(node.id);
    shopCards.Add(
        plate, [this, id] { Pick(id); }, [this] { InstallPicked(); });
}

void VaelUpgradeTreeUI::BuildDetails(Kit& kit) {
    Element& plate = kit.Plate(Stage(), "Details", RightX, MainY, RightWidth, MainHeight, true);
    detailBranch = kit.Caps(plate, "", 32, 44, 364, 14, Kit::Cyan());
    detailName = kit.Head(plate, "", 32, 72, 364, 60, 50);
    kit.Socket(plate, 412, 40, 140, 140);
    detailIcon = kit.Picture(plate, 426, 54, 112, 112);
    detailGlyph = kit.Part<VaelTreeGlyph>(plate, "Glyph");
    detailGlyph->GetElement().SetTopLeft(442, 70, 80, 80);
    detailGlyph->SetStroke(0.08f);
    detailGlyph->SetTakesPointer(false);
    detailSummary = kit.Text(plate, "", 32, 128, 364, 110, 21, Kit::Soft());
    std::string_view captions[] = {VaelLoc::C("upgrade tier", "LEVEL"), VaelLoc::T("NOW"), VaelLoc::T("NEXT"),
                                   VaelLoc::T("COST")};
    for (size_t i = 0; i < stats.size(); i++) {
        Element& socket = kit.Socket(plate, 32, 250 + 50 * float(i), 520, 44).GetElement();
        kit.Caps(socket, captions[i], 18, 13, 182, 14, Kit::Muted());
        stats[i] =
            kit.Text(socket, "", 156, 7, 348, 32, 22, Kit::Cream(), nullptr, AlignX::Right, AlignY::Middle);
        stats[i]->SetWrap(false);
    }
    kit.Caps(plate, VaelLoc::T("REQUIRES"), 32, 462, 520, 14, Kit::Muted());
    detailReq = kit.Text(plate, "", 32, 488, 520, 104, 19, Kit::Cream());
    action = kit.Button(plate, "", VaelLoc::T("ENTER"), 32, 594, 520, 84, [this] { InstallPicked(); });
    detailStatus = kit.Text(plate, "", 32, 694, 520, 60, 17, Kit::Soft());
}

// ---- what it shows now

void VaelUpgradeTreeUI::Refresh() {
    VaelWorld* world = World();
    if (!world) return;
    const WorldUpgrades& upgrades = world->upgrades;
    for (Row& row : rows) {
        row.level = upgrades.TreeLevel(Player(), row.node->id);
        row.max = upgrades.TreeMaxLevel(*row.node);
        row.open = upgrades.TreeRequirementsMet(Player(), *row.node) &&
                   !upgrades.TreeToolMissing(Player(), *row.node);
        row.price = upgrades.TreePrice(Player(), row.node->id);
        bool forSale = row.level < row.max && row.open && row.price;
        row.tag.rect->Object().SetActive(forSale);
        if (forSale) {
            Kit::SetTag(row.tag, shop_text::Price(*row.price));
            Kit::MarkTag(row.tag, world->money.Balance() >= *row.price);
        }
        row.state->SetEnabled(!forSale);
        row.state->SetText(row.level >= row.max ? VaelLoc::T("MAX") : row.open ? "—" : VaelLoc::T("LOCKED"));
    }
    progress->SetText(
        Format("{} / {}", upgrades.TreeLevelsOwned(Player()), std::max(1, upgrades.TreeLevelsTotal())));
    balance->SetText(shop_text::Funds(world->money.Balance()));
    if (Time::Unscaled() > messageUntil) message.clear();
    if (std::exchange(opened, false)) return ShowBranch(branch);
    ShowDetails();
}

void VaelUpgradeTreeUI::ShowDetails() {
    const Row* row = Picked();
    if (!row) return;
    const Node& node = *row->node;
    bool lit = row->open || row->level > 0;
    detailIcon->SetEnabled(row->tool != nullptr);
    detailGlyph->SetEnabled(!row->tool);
    if (row->tool) {
        detailIcon->SetSprite(Resources::Load<Sprite>(row->tool->icon));
        detailIcon->GetElement().SetTurn(row->tool->iconRotation);
        detailIcon->SetColour(lit ? Colour() : Dimmed);
    }
    detailGlyph->SetKind(node.glyph);
    detailGlyph->SetColour(lit ? Kit::Cream() : Kit::Muted());
    std::string kicker(VaelLoc::T(VaelUpgradeTree::BranchName(node.branch)));
    if (node.capstone) kicker += "  ·  " + std::string(VaelLoc::T("CAPSTONE"));
    detailBranch->SetText(kicker);
    Kit::FitHead(detailName, VaelLoc::T(node.title), 50, 26, 72);
    detailSummary->SetText(VaelLoc::T(node.summary));

    const Decimal& money = World()->money.Balance();
    bool tooDear = row->price && money < *row->price;
    stats[0]->SetText(row->max <= 1 ? std::string(VaelLoc::T(row->level < 1 ? "Not installed" : "Installed"))
                                    : Format("{} / {}", row->level, row->max));
    stats[1]->SetText(row->level == 0 ? "—" : Effect(*row, row->level));
    stats[2]->SetText(row->level < row->max ? Effect(*row, row->level + 1) : "—");
    stats[3]->SetText(row->price ? shop_text::Price(*row->price) : "—");
    stats[3]->SetColour(tooDear ? Kit::Red() : Kit::Cream());
    detailReq->SetText(Requirements(*row));
    Kit::SetButton(*action, ActionLabel(*row), CanInstall(*row));

    if (!message.empty()) {
        detailStatus->SetText(message);
        detailStatus->SetColour(messageIsError ? Kit::Red() : Kit::Green());
    } else if (row->level < row->max && row->open && tooDear) {
        detailStatus->SetText(shop_text::TooLittle(*row->price - money));
        detailStatus->SetColour(Kit::Red());
    } else {
        detailStatus->SetText(
            CanInstall(*row) ? VaelLoc::F("Leaves {0} in team funds.", shop_text::Price(money - *row->price))
                             : std::string());
        detailStatus->SetColour(Kit::Soft());
    }
}

std::string VaelUpgradeTreeUI::Effect(const Row& row, int level) const {
    if (row.tool) {
        const WorldInventories& inventories = World()->inventories;
        return VaelLoc::F("Holds {0:0.##} kg", inventories.ContainerCapacityAtTier(*row.tool, level) *
                                                   inventories.ContainerCapacityMultiplier(Player()));
    }
    return row.node->effect ? row.node->effect(level) : "—";
}

std::string VaelUpgradeTreeUI::Requirements(const Row& row) const {
    const WorldUpgrades& upgrades = World()->upgrades;
    const Node& node = *row.node;
    std::string text;
    auto line = [&](bool met, std::string_view what) {
        if (!text.empty()) text += '\n';
        text += Mark(met) + std::string(what);
    };
    if (row.tool)
        line(!upgrades.TreeToolMissing(Player(), node),
             VaelLoc::F("Own the {0}", VaelLoc::Lower(VaelLoc::T(std::string_view(row.tool->displayName)))));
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
    const WorldUpgrades& upgrades = World()->upgrades;
    if (row.level >= row.max) return std::string(VaelLoc::T("FULLY UPGRADED"));
    if (upgrades.TreeToolMissing(Player(), *row.node)) return std::string(VaelLoc::T("BUY THE TOOL FIRST"));
    if (!row.open) return std::string(VaelLoc::T("LOCKED"));
    if (World()->progress.PendingSave().Failed()) return std::string(VaelLoc::T("SAVE UNAVAILABLE"));
    std::string price = row.price ? shop_text::Price(*row.price) : std::string();
    if (row.max > 1) return VaelLoc::F("INSTALL LEVEL {0}  {1}", WorldUpgrades::Roman(row.level + 1), price);
    return VaelLoc::F("INSTALL  {0}", price);
}

void VaelUpgradeTreeUI::Animate() {
    for (int i = 1; i < Branches; i++) Kit::MarkTab(tabs[size_t(i)], Branch(i) == branch);
    const Row* picked = Picked();
    for (Row& row : rows) {
        if (row.node->branch != branch) continue;
        bool chosen = &row == picked, locked = !row.open && row.level < row.max;
        auto* hover = row.plate->GetElement().Object().Get<VaelWorkshopHover>();
        Kit::MarkLabel(row.plate, row.title, chosen, !chosen && hover && hover->Over());
        Colour colour = chosen ? Colour() : locked ? Kit::Muted() : Kit::Cream();
        row.title->SetColour(colour);
        if (row.glyph) row.glyph->SetColour(colour);
        if (row.icon) row.icon->SetColour(chosen || !locked ? Colour() : Dimmed);
        row.state->SetColour(chosen ? Colour() : row.level < row.max ? Kit::Muted() : Kit::Green());
        Kit::SetPips(*row.pips, row.level, row.max, chosen);
    }
}

// ---- choosing and buying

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
    return row.level < row.max && row.open && row.price && World()->money.Balance() >= *row.price &&
           !World()->progress.PendingSave().Failed();
}

void VaelUpgradeTreeUI::ShowBranch(Branch to) {
    branch = to;
    for (Row& row : rows) row.plate->GetElement().Object().SetActive(row.node->branch == branch);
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
    if (picked != id) picked = id, message.clear();
    if (node->branch != branch)
        ShowBranch(node->branch);
    else
        ShowDetails();
    return true;
}

void VaelUpgradeTreeUI::InstallPicked() {
    const Row* row = Picked();
    if (!row || !CanInstall(*row)) return UiKit::Sounds()(VaelSound::UiError, 0.8f);
    Answer bought = World()->purchases.TryPurchaseTreeNode(Player(), row->node->id, row->level);
    message = bought.Text();
    messageIsError = !bought;
    messageUntil = Time::Unscaled() + MessageSeconds;
    UiKit::Sounds()(bought ? VaelSound::Purchase : VaelSound::UiError, bought ? 1 : 0.8f);
    Refresh();
}

void VaelUpgradeTreeUI::ReadKeys() {
    if (VaelInput::Pressed(VaelInput::PadButton::LB)) StepBranch(-1);
    if (VaelInput::Pressed(VaelInput::PadButton::RB)) StepBranch(1);
    // Its rows fill the width, so that left and right lead nowhere else.
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (!keys) return;
    if (keys->Pressed(Key::A) || keys->Pressed(Key::Left)) StepBranch(-1);
    if (keys->Pressed(Key::D) || keys->Pressed(Key::Right)) StepBranch(1);
}
