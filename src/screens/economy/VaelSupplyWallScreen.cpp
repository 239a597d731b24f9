#include "screens/economy/VaelSupplyWallScreen.h"
#include "engine/core/Application.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Sprite.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "screens/economy/SuitShop.h"
#include "ui/theme/VaelUiTheme.h"
#include "ui/workshop/VaelWorkshopPop.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>

using Pad = VaelInput::PadButton;
using shop_text::Price, shop_text::TooLittle;

namespace {

using Kit = VaelWorkshopKit;

// Positions and sizes in units of the stage
constexpr float MainHeight = 670;
constexpr float BayY = 52, BayHeight = 594, ToolsWidth = 740, GearX = 788, GearWidth = 356;
constexpr float Gap = 16, RowHeight = 281;
constexpr float CardHeight = RowHeight - 24, LabelHeight = 36;
constexpr Vec2 ChipSize{96, 28};
constexpr float SlotSize = 112, SlotStep = 118, SlotsY = 930;

constexpr Colour Silhouette{0.55f, 0.57f, 0.62f, 1}, OnTheBelt{1, 1, 1, 0.16f};

constexpr std::string_view TopRow[] = {"toothbrush", "nailbrush", "hand_brush", "building_tool"};

/// The distance from the top of a card to a tool's picture of the given height.
float LiftY(float picture) { return (CardHeight - 66 - picture) / 2 + 18; }

std::string NameOf(const ToolPtr& tool) { return std::string(VaelLoc::T(tool->displayName)); }

} // namespace

std::function<bool()> VaelSupplyWallScreen::WantsLesson;

// Opening and closing

void VaelSupplyWallScreen::OnCreated() {
    inventory = Object().Get<VaelDustInventory>();
    belt = Object().Get<VaelToolbelt>();
    drag.Changed.Add(this, &VaelSupplyWallScreen::RefreshBelt);
}

PlayerId VaelSupplyWallScreen::Player() const {
    return WorldOf(*this) ? PlayerId(inventory->playerId) : PlayerId();
}
Decimal VaelSupplyWallScreen::Funds() const { return WorldOf(*this)->money.Balance(); }
int VaelSupplyWallScreen::Unlocked() const { return WorldOf(*this)->inventories.UnlockedSlots(Player()); }
bool VaelSupplyWallScreen::SaveWorks() const { return WorldOf(*this)->progress.MayChange(); }

void VaelSupplyWallScreen::OnOpened() {
    ShopScreen::OnOpened();
    slot = Clamp(belt ? belt->SelectedIndex() : 0, 0, Unlocked() - 1);
    ToolPtr held = belt ? belt->SelectedTool() : nullptr;
    const VaelUpgradeCatalog* catalog = WorldOf(*this)->upgrades.Catalog();
    if (held)
        chosen = held->toolId;
    else if (catalog && !catalog->tools.empty())
        chosen = catalog->tools.front().tool->toolId;
    opened = true;
    UiKit::Sounds()(VaelSound::UiClick, 0.8f);
}

void VaelSupplyWallScreen::OnClosed() {
    ShopScreen::OnClosed();
    drag.End();
}

VaelSupplyWallScreen::Card* VaelSupplyWallScreen::Chosen() {
    auto found = std::ranges::find(cards, chosen, &Card::id);
    return found == cards.end() ? nullptr : &*found;
}

// Building the screen

void VaelSupplyWallScreen::Build() {
    Kit kit;
    cards.clear();

    auto plates = panel.Build(kit, Stage(), VaelLoc::T("SUPPLY WALL"), MainHeight,
                              {shop_keys::Act.Label(), [this] { Primary(); }},
                              {shop_keys::PutBack.Label(), [this] { PutBack(); }});
    against = kit.Caps(plates.details, "", 32, 230, 520, 12, Kit::Muted());
    BuildShelf(kit);
    BuildBelt(kit);

    kit.KeyRow(
        Stage(), [this] { return Keys(); }, 1030);
    drag.Build(kit, Root());
    lesson.Build(kit, Root(), Stage());
}

void VaelSupplyWallScreen::BuildShelf(Kit& kit) {
    Element& shelf = kit.Plate(Stage(), "Shelf", ShopPanel::Left, ShopPanel::MainY, ShopPanel::LeftWidth,
                               MainHeight, true);
    // A tool dragged from the belt and dropped here returns to the wall.
    shelf.Object().GetOrAdd<ElementEvents>().Dropped.Clear();
    shelf.Object().GetOrAdd<ElementEvents>().Dropped.Add([this](PointerEvent&) {
        if (drag.from >= 0) Stow(drag.from);
    });

    Element& tools = kit.Pegboard(shelf, 24, BayY, ToolsWidth, BayHeight);
    kit.Tab(shelf, VaelLoc::T("TOOLS"), 40, 22);
    std::vector<ToolPtr> top, bottom;
    if (const VaelUpgradeCatalog* catalog = WorldOf(*this)->upgrades.Catalog()) {
        for (std::string_view id : TopRow) {
            if (ToolPtr tool = catalog->Tool(id)) top.push_back(tool);
        }
        for (const VaelToolOffer& offer : catalog->tools) {
            if (std::ranges::find(top, offer.tool) == top.end()) bottom.push_back(offer.tool);
        }
        std::ranges::stable_sort(bottom, {}, [](const ToolPtr& tool) { return tool->cleaningWidth; });
    }
    BuildRow(kit, tools, top, Gap);
    BuildRow(kit, tools, bottom, Gap + RowHeight);

    Element& gear = kit.Pegboard(shelf, GearX, BayY, GearWidth, BayHeight);
    kit.Tab(shelf, VaelLoc::T("GEAR"), GearX + Gap, 22);
    BuildGear(kit, gear);
}

void VaelSupplyWallScreen::BuildRow(Kit& kit, Element& bay, std::span<const ToolPtr> row, float y) {
    if (row.empty()) return;
    auto count = float(row.size());
    float width = (ToolsWidth - 2 * Gap - Gap * (count - 1)) / count;
    float icon = std::min(width - Gap, CardHeight - 70);
    float x = Gap;
    for (const ToolPtr& tool : row) {
        Card& card = cards.emplace_back();
        card.id = tool->toolId;
        card.tool = tool;
        Element& place = kit.Rect(bay, "Tool " + card.id, x, y, width, CardHeight);
        card.place = place;
        if (VaelUiTheme::Current().workshopCardTiles) kit.Socket(place, 0, 0, width, CardHeight);
        kit.Light(place);
        card.lift = kit.LiftRect(place, (width - icon) / 2, LiftY(icon), icon, icon);
        card.icon = kit.Picture(*card.lift, 0, 0, icon, icon);
        card.pop = card.icon->GetElement().Object().GetOrAdd<VaelWorkshopPop>();
        ShowPicture(*card.icon, tool->icon, tool->iconRotation);
        card.plate = kit.Label(place, 0, CardHeight - LabelHeight, width, LabelHeight);
        card.name = kit.Text(*card.plate, NameOf(tool), 10, 0, width - 20, LabelHeight, 17, Kit::Cream(),
                             nullptr, AlignX::Centre, AlignY::Middle);
        card.tag = kit.Tag(place);
        HangTag(card.tag, 10);
        card.chip = kit.Label(place, width - ChipSize.x, 10, ChipSize.x, ChipSize.y);
        card.chipText = kit.Caps(*card.chip, "", 0, 6, ChipSize.x, 12, Kit::Cyan(), AlignX::Centre);
        ListenTo(place, card.id, [this] { Primary(); });
        x += width + Gap;
    }
    FitRow(std::span(cards).last(row.size()), y);
    kit.Board(bay, 8, y + 261, ToolsWidth - Gap);
}

void VaelSupplyWallScreen::FitRow(std::span<const Card> row, float y) {
    constexpr float Margin = 20;
    std::vector<float> widths;
    for (const Card& card : row) widths.push_back(card.name->PreferredWidth() + Margin);
    ShareRoom(widths, ToolsWidth - Gap * float(row.size() + 1));
    float x = Gap;
    for (size_t i = 0; i < row.size(); i++) {
        const Card& card = row[i];
        float width = widths[i];
        Kit::Place(*card.place, x, y, width, CardHeight);
        Vec2 lift = card.lift->Place().size;
        Kit::PlaceCentred(*card.lift, (width - lift.x) / 2, LiftY(lift.y), lift.x, lift.y);
        Kit::Place(card.plate->GetElement(), 0, CardHeight - LabelHeight, width, LabelHeight);
        Kit::Place(card.name->GetElement(), Margin / 2, 0, width - Margin, LabelHeight);
        Kit::Place(card.chip->GetElement(), width - ChipSize.x, 10, ChipSize.x, ChipSize.y);
        x += width + Gap;
    }
}

void VaelSupplyWallScreen::BuildGear(Kit& kit, Element& bay) {
    auto gear = VaelUpgradeTree::Gear();
    float step = (BayHeight - 2 * Gap) / float(gear.size()), height = step - 24, y = Gap;
    for (const VaelUpgradeTree::Node& node : gear) {
        Card& card = cards.emplace_back();
        card.id = node.id;
        card.gear = &node;
        Element& place = kit.Rect(bay, "Gear " + card.id, Gap, y, GearWidth - 2 * Gap, height);
        card.place = place;
        card.lift = kit.LiftRect(place, 4, height - 120, 120, 120);
        engine::Image& light = kit.Light(*card.lift);
        light.SetAlpha(0.4f); // the gear's pictures are dark and need more light
        Kit::Inset(light.GetElement(), -25, -25, -25, -25);
        card.icon = kit.Picture(*card.lift, 0, 0, 120, 120);
        card.pop = card.icon->GetElement().Object().GetOrAdd<VaelWorkshopPop>();
        ShowPicture(*card.icon, suit_shop::Picture(node));
        card.name = kit.Head(place, VaelLoc::T(node.title), 136, height - 80, 184, 30, 24);
        card.name->SetAutoSize(15, 24); // also keeps the name inside its card in small windows
        card.plate = kit.Label(place, 136, height - 36, 188, 36);
        card.state = kit.Text(*card.plate, "", 14, 0, 160, 36, 18, Kit::Cream(), nullptr, AlignX::Left,
                              AlignY::Middle);
        card.tag = kit.Tag(place);
        HangTag(card.tag, 18);
        ListenTo(place, card.id, OncePerPress([this] { Primary(); }));
        y += step;
        kit.Board(bay, 8, y - 20, GearWidth - Gap);
    }
}

void VaelSupplyWallScreen::ListenTo(Element& place, std::string id, std::function<void()> act) {
    ElementEvents* events = shopCards.Add(
        place, [this, id] { Select(id); }, std::move(act));
    if (!events) return;
    place.Object().Get<VaelWorkshopHover>()->rightClick = [this, id] {
        int on = WorldOf(*this)->inventories.LoadoutSlotOf(Player(), id);
        if (on >= 0) Stow(on);
    };
    drag.Offer(*events, -1, [this, id]() -> ToolPtr {
        return WorldOf(*this)->inventories.OwnsTool(Player(), id)
                   ? WorldOf(*this)->upgrades.Catalog()->Tool(id)
                   : nullptr;
    });
}

void VaelSupplyWallScreen::BuildBelt(Kit& kit) {
    kit.navigation = Navigation::None; // slots have keys of their own
    for (int i = 0; i < Slots; i++) {
        Cell& cell = cells[size_t(i)];
        Element& place = kit.Rect(Stage(), "Belt slot " + std::to_string(i + 1), 0, SlotsY - SlotSize / 2,
                                  SlotSize, SlotSize);
        Kit::Centre(place);
        cell.place = place;
        cell.ring = kit.Image(place, "Ring", "slot", Colour());
        cell.ring->GetElement().Stretch();
        cell.icon = kit.Picture(place, 20, 20, 72, 72);
        kit.Clickable(place, [this, i] { ChooseSlot(i); }).hover.rightClick = [this, i] { Stow(i); };
        auto& events = place.Object().GetOrAdd<ElementEvents>();
        if (!events.Dropped.Empty()) continue; // an earlier build has added the listeners
        drag.Offer(events, i, [this, i] { return WorldOf(*this)->inventories.LoadoutTool(Player(), i); });
        events.Dropped.Add([this, i](PointerEvent&) {
            if (!drag.tool.empty() && i != drag.from) Assign(std::string(drag.tool), i);
        });
    }
    kit.navigation = Navigation::Automatic;
}

VaelWorkshopKit::Hints VaelSupplyWallScreen::Keys() const {
    std::vector<std::string> leave{VaelInput::Interact.Label(), VaelInput::Back.Label()};
    if (Application::Mobile())
        return {{{std::string(VaelLoc::T("TAP"))}, VaelLoc::T("Buy or take")},
                {{std::string(VaelLoc::T("DRAG"))}, VaelLoc::T("Drag to the belt")}};
    if (VaelInput::UsingGamepad())
        return {{{shop_keys::Act.Label()}, VaelLoc::T("Buy or take")},
                {{shop_keys::PutBack.Label()}, VaelLoc::T("Put back")},
                {{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}, VaelLoc::T("Belt slot")},
                {leave, VaelLoc::T("Leave")}};
    return {{{Unlocked() < 2 ? "1" : "1-" + std::to_string(Unlocked())}, VaelLoc::T("Belt slot")},
            {{shop_keys::Act.Label()}, VaelLoc::T("Buy or take")},
            {{std::string(VaelLoc::T("LMB"))}, VaelLoc::T("Drag to the belt")},
            {{shop_keys::PutBack.Label(), std::string(VaelLoc::T("RMB"))}, VaelLoc::T("Put back")},
            {leave, VaelLoc::T("Leave")}};
}

// Updating what it shows

void VaelSupplyWallScreen::Refresh() {
    if (!WorldOf(*this)) return;
    if (slot >= Unlocked()) slot = 0;
    for (Card& card : cards) RefreshCard(card);
    RefreshBelt();
    RefreshDetails();
    if (const Card* card = Chosen(); card && std::exchange(opened, false)) ShopCards::Focus(*card->place);
}

void VaelSupplyWallScreen::RefreshCard(Card& card) {
    const VaelWorld& world = *WorldOf(*this);
    PlayerId player = Player();
    std::optional<Decimal> price;
    bool owned;
    if (card.gear) {
        int level = world.upgrades.TreeLevel(player, card.id);
        price = world.upgrades.TreePrice(player, card.id);
        owned = level > 0 || card.id == VaelUpgradeTree::Belt;
        std::string state;
        if (card.id == VaelUpgradeTree::Belt)
            state = price ? VaelLoc::F("Slot {0}", Unlocked() + 1) : std::string(VaelLoc::T("All six"));
        else if (level == 0)
            state = VaelLoc::T("Not owned");
        else if (card.id == VaelUpgradeTree::Boots)
            state = Object().Get<VaelWalker>()->GravityBootsOn() ? VaelLoc::C("power", "On")
                                                                 : VaelLoc::C("power", "Off");
        else
            state = price ? VaelLoc::F("{0} per jump", level + 1) : std::string(VaelLoc::T("Max"));
        card.state->SetText(state);
        card.state->SetColour(owned ? Kit::Green() : Kit::Muted());
    } else {
        owned = world.inventories.OwnsTool(player, card.id);
        if (!owned) price = world.upgrades.ToolPrice(player, card.id);
        int on = owned ? WorldOf(*this)->inventories.LoadoutSlotOf(player, card.id) : -1;
        card.chip->GetElement().Object().SetActive(on >= 0);
        if (on >= 0) card.chipText->SetText(VaelLoc::F("SLOT {0}", on + 1));
        card.icon->SetColour(!owned ? Silhouette : on >= 0 ? OnTheBelt : Colour());
    }
    if (card.gear) card.icon->SetColour(owned ? Colour() : Silhouette);
    card.tag.rect->Object().SetActive(price.has_value());
    if (!price) return;
    Kit::SetTag(card.tag, *price > 0 ? Price(*price) : std::string(VaelLoc::T("Free")));
    Kit::MarkTag(card.tag, Funds() >= *price);
}

void VaelSupplyWallScreen::RefreshBelt() {
    int unlocked = Unlocked();
    for (int i = 0; i < Slots; i++) {
        Cell& cell = cells[size_t(i)];
        cell.place->Object().SetActive(i < unlocked);
        if (i >= unlocked) continue;
        float x = UiKit::FrameW / 2 + (float(i) - float(unlocked - 1) / 2) * SlotStep;
        cell.place->SetPosition({x, cell.place->Place().position.y});
        cell.ring->SetSprite(Kit::Sprite(i == slot ? "slot chosen" : "slot"));
        ToolPtr tool = WorldOf(*this)->inventories.LoadoutTool(Player(), i);
        bool taken = !tool || drag.from == i;
        ShowPicture(*cell.icon, taken ? std::string() : tool->icon, tool ? tool->iconRotation : 0);
    }
}

void VaelSupplyWallScreen::RefreshDetails() {
    const Card* card = Chosen();
    if (!card) return;
    against->SetText("");
    panel.Show(card->gear ? suit_shop::Describe(Object(), *card->gear) : DescribeTool(*card), Funds());
}

ShopDetails VaelSupplyWallScreen::DescribeTool(const Card& card) {
    WorldInventories& inventories = WorldOf(*this)->inventories;
    PlayerId player = Player();
    const VaelToolDefinition& tool = *card.tool;
    bool owned = inventories.OwnsTool(player, card.id);
    int on = owned ? inventories.LoadoutSlotOf(player, card.id) : -1;
    ToolPtr there = inventories.LoadoutTool(player, slot);
    const VaelToolDefinition* other =
        there && there->toolId != card.id && !there->buildTool && !tool.buildTool ? there.get() : nullptr;

    ShopDetails details;
    details.saveFailed = !SaveWorks();
    details.picture = tool.icon;
    details.turn = tool.iconRotation;
    details.category = VaelLoc::T(tool.buildTool ? "BUILDING TOOL" : VaelLoc::N("CLEANING TOOL"));
    details.name = NameOf(card.tool);
    details.summary = VaelLoc::T(tool.summary);
    if (other) against->SetText(VaelLoc::F("AGAINST SLOT {0}: {1}", slot + 1, NameOf(there)));
    std::string where = !owned   ? std::string(VaelLoc::T("Not owned"))
                        : on < 0 ? std::string(VaelLoc::T("On the wall"))
                                 : VaelLoc::F("Slot {0}", on + 1);
    details.stats = ToolFigures(tool, other);
    auto say = [&](std::string_view caption, std::string_view value) {
        details.stats.emplace_back(caption, value);
    };
    if (!tool.buildTool) {
        double container = owned ? inventories.ContainerCapacityKg(player, card.id)
                                 : inventories.ContainerCapacityAtTier(tool, 0);
        say(VaelLoc::T("CONTAINER"), container > 0 ? VaelLoc::F("{0:0.#} kg", container) : "—");
    }
    say(VaelLoc::T("WHERE"), where);

    if (owned)
        DescribeMove(on, there, details);
    else
        DescribePurchase(card, details);
    return details;
}

void VaelSupplyWallScreen::DescribePurchase(const Card& card, ShopDetails& details) const {
    std::optional<Decimal> price = WorldOf(*this)->upgrades.ToolPrice(Player(), card.id);
    if (!price) {
        details.action = VaelLoc::T("UNAVAILABLE");
        return;
    }
    details.action =
        *price > 0 ? VaelLoc::F("BUY  {0}", Price(*price)) : std::string(VaelLoc::T("GET FOR FREE"));
    details.ready = SaveWorks() && Funds() >= *price;
    int free = WorldOf(*this)->inventories.FreeSlot(Player(), slot);
    if (Funds() < *price) {
        details.hint = TooLittle(*price - Funds());
        details.hintIsError = true;
    } else if (free >= 0) {
        details.hint = VaelLoc::F("It goes straight into slot {0}.", free + 1);
    } else {
        details.hint = VaelLoc::T("Your belt is full: it hangs here until you take it.");
    }
}

/// Describes what can be done with a tool that the player owns. `from` is its slot, or −1 if it hangs on the
/// wall; `there` is the tool in the chosen slot.
void VaelSupplyWallScreen::DescribeMove(int from, const ToolPtr& there, ShopDetails& details) const {
    details.ready = SaveWorks() && from != slot;
    if (from >= 0) {
        details.second = VaelLoc::T("Put back");
        details.secondReady = SaveWorks();
    }
    std::string replaced = there ? VaelLoc::Lower(NameOf(there)) : std::string();
    if (from == slot) {
        details.action = VaelLoc::F("IN SLOT {0}", from + 1);
    } else if (from < 0) {
        details.action = VaelLoc::F("TAKE TO SLOT {0}", slot + 1);
        if (there) details.hint = VaelLoc::F("The {0} goes back on the wall.", replaced);
    } else if (there) {
        details.action = VaelLoc::F("SWAP INTO SLOT {0}", slot + 1);
        details.hint = VaelLoc::F("The {0} moves to slot {1}.", replaced, from + 1);
    } else {
        details.action = VaelLoc::F("MOVE TO SLOT {0}", slot + 1);
    }
}

void VaelSupplyWallScreen::Animate() {
    for (Card& card : cards) {
        auto* hover = card.place->Object().Get<VaelWorkshopHover>();
        bool pointed = hover && hover->Over(), picked = card.id == chosen;
        Kit::MarkLabel(card.plate, card.tool ? card.name : card.state, picked, pointed);
        Kit::Lift(card.lift, picked, pointed);
    }
    for (int i = 0; i < Slots; i++) {
        Element& place = *cells[size_t(i)].place;
        auto* hover = place.Object().Get<VaelWorkshopHover>();
        Kit::Lift(&place, false, hover && hover->Over());
    }
    Teach();
}

void VaelSupplyWallScreen::Teach() {
    const VaelWorld* world = WorldOf(*this);
    const VaelUpgradeCatalog* catalog = world ? world->upgrades.Catalog() : nullptr;
    bool wanted = WantsLesson && drag.tool.empty() && catalog && !catalog->tools.empty() && WantsLesson();
    std::string_view first = wanted ? std::string_view(catalog->tools.front().tool->toolId) : "";
    auto card = std::ranges::find(cards, first, &Card::id);
    const Element& cell = *cells[0].place;
    if (!wanted || card == cards.end() || !card->icon->GetSprite() || !cell.Object().Active() ||
        world->inventories.LoadoutSlotOf(Player(), first) >= 0)
        return lesson.Animate(nullptr);
    // The lesson says that a gamepad's button takes this tool, so the pad can't move on to another one. A
    // held stick is ignored, or it might do so in the very frame of the press.
    if (VaelInput::PadInHand() && Topmost() == this) {
        ShopCards::Focus(*card->place);
        EventSystem::ForgetHeld();
    }
    SupplyWallLesson::Places places{.card = card->place.Get(),
                                    .icon = &card->icon->GetElement(),
                                    .slot = &cell,
                                    .slotIcon = &cells[0].icon->GetElement(),
                                    .tool = card->icon->GetSprite(),
                                    .turn = card->tool->iconRotation};
    lesson.Animate(&places);
}

// Keys

void VaelSupplyWallScreen::ReadKeys() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (shop_keys::PutBack.Pressed() || (keys && keys->Pressed(Key::X))) PutBack();
    if (VaelInput::Pressed(Pad::LB)) ChooseSlot((slot + Unlocked() - 1) % Unlocked());
    if (VaelInput::Pressed(Pad::RB)) ChooseSlot((slot + 1) % Unlocked());
    if (!keys) return;
    for (int i = 0; i < Slots; i++) {
        if (keys->Pressed(Key(int(Key::Digit1) + i)) || keys->Pressed(Key(int(Key::Keypad1) + i)))
            ChooseSlot(i);
    }
}

// The player's actions

bool VaelSupplyWallScreen::Select(std::string_view id) {
    if (std::ranges::find(cards, id, &Card::id) == cards.end()) return false;
    if (chosen == id) return true;
    chosen = id;
    panel.Clear();
    panel.Pop();
    Refresh();
    return true;
}

void VaelSupplyWallScreen::ChooseSlot(int to) {
    if (to >= Unlocked()) {
        Select(VaelUpgradeTree::Belt);
        return Say(std::string(VaelLoc::T("Add quick slots to your belt here.")));
    }
    if (to != slot) UiKit::Sounds()(VaelSound::UiClick, 0.6f);
    slot = to;
    panel.Clear();
    Refresh();
}

void VaelSupplyWallScreen::Say(std::string text, bool error) {
    if (error) UiKit::Sounds()(VaelSound::UiError, 0.8f);
    panel.Say(std::move(text), error);
    Refresh();
}

void VaelSupplyWallScreen::Primary() {
    const Card* card = Chosen();
    if (!card || !WorldOf(*this)) return;
    if (card->gear) return UseGear(*card);
    if (!WorldOf(*this)->inventories.OwnsTool(Player(), card->id)) return Buy(*card);
    if (WorldOf(*this)->inventories.LoadoutSlotOf(Player(), card->id) == slot)
        return Say(VaelLoc::F("{0} is already in slot {1}.", NameOf(card->tool), slot + 1));
    Assign(card->id, slot);
}

void VaelSupplyWallScreen::PutBack() {
    const Card* card = Chosen();
    int on = card && card->tool ? WorldOf(*this)->inventories.LoadoutSlotOf(Player(), card->id) : -1;
    Stow(on >= 0 ? on : slot);
}

void VaelSupplyWallScreen::Buy(const Card& card) {
    std::string name = NameOf(card.tool);
    Answer bought = WorldOf(*this)->purchases.TryPurchaseTool(Player(), card.id);
    if (!bought) return Say(bought.Text(), true);
    if (wall) wall->Celebrate(card.id);
    if (card.pop) card.pop->Pop();
    int free = WorldOf(*this)->inventories.FreeSlot(Player(), slot);
    if (free < 0) { // the belt is full: pressing the same key again puts the tool into the chosen slot
        ToolPtr held = WorldOf(*this)->inventories.LoadoutTool(Player(), slot);
        return Say(VaelLoc::F("{0} bought. Take it along now: the {1} makes room for it.", name,
                              VaelLoc::Lower(NameOf(held))));
    }
    if (Assign(card.id, free)) Say(VaelLoc::F("{0} bought and put in slot {1}.", name, free + 1));
}

void VaelSupplyWallScreen::UseGear(const Card& card) {
    Answer used = suit_shop::Use(Object(), *card.gear);
    if (used && card.pop) card.pop->Pop();
    if (used && card.id == VaelUpgradeTree::Belt) slot = Unlocked() - 1;
    Say(used.Text(), !used);
}

bool VaelSupplyWallScreen::Assign(std::string_view id, int to) {
    if (to >= Unlocked()) {
        ChooseSlot(to);
        return false;
    }
    WorldInventories& inventories = WorldOf(*this)->inventories;
    ToolPtr tool = WorldOf(*this)->upgrades.Catalog()->Tool(id),
            before = inventories.LoadoutTool(Player(), to);
    int from = inventories.LoadoutSlotOf(Player(), id);
    Answer assigned = inventories.TryAssignTool(Player(), id, to);
    if (!assigned) {
        Say(assigned.Text(), true);
        return false;
    }
    belt->RefreshOwnership();
    belt->SelectSlot(to);
    slot = to;
    if (!before || before == tool)
        Say(VaelLoc::F("{0} in slot {1}.", NameOf(tool), to + 1));
    else if (from < 0)
        Say(VaelLoc::F("{0} in slot {1}. The {2} goes back on the wall.", NameOf(tool), to + 1,
                       VaelLoc::Lower(NameOf(before))));
    else
        Say(VaelLoc::F("{0} in slot {1}, {2} in slot {3}.", NameOf(tool), to + 1, NameOf(before), from + 1));
    return true;
}

void VaelSupplyWallScreen::Stow(int from) {
    WorldInventories& inventories = WorldOf(*this)->inventories;
    ToolPtr tool = inventories.LoadoutTool(Player(), from);
    if (!tool) return Say(VaelLoc::F("Slot {0} is already empty.", from + 1), true);
    Answer cleared = inventories.TryClearEquipmentSlot(Player(), from);
    if (!cleared) return Say(cleared.Text(), true);
    belt->RefreshOwnership();
    Say(VaelLoc::F("{0} is back on the wall.", NameOf(tool)));
}
