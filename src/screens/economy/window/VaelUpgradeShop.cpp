#include "screens/economy/window/VaelUpgradeShop.h"
#include "engine/resources/Resources.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/ScrollView.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "screens/economy/SuitShop.h"
#include "ui/scroll/VaelSmoothScroll.h"
#include "ui/survey/VaelSurveyOutline.h"
#include "ui/theme/VaelUiTheme.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

using Pad = VaelInput::PadButton;
using shop_text::Price, shop_text::TooLittle;
using Kind = ShopOffer::Kind;

namespace {

using Kit = VaelSurveyKit;

// Positions and sizes in units of the stage
constexpr float ListY = 232, ListWidth = 560, ListHeight = 698, RowHeight = 62;
constexpr float CardWidth = 180, CardHeight = 150, CardGap = 10;
constexpr int CardColumns = 3;
constexpr float DetailsX = 1060, DetailsWidth = 560, ChipSize = 46, ChipStep = 58;

constexpr Colour SymbolColour{0.74f, 0.8f, 0.88f, 0.9f}, ChosenCard{1, 0.72f, 0.42f, 1};

struct CategoryText {
    const char *tab, *kind, *line, *trial;
};
const CategoryText Texts[] = {
    {VaelLoc::N("TOOLS"), VaelLoc::N("TOOL"),
     VaelLoc::N("Purchases go to storage. Select a slot, then Equip to use a tool."), "TEST TOOL"},
    {VaelLoc::N("VEHICLES"), VaelLoc::N("VEHICLE"), VaelLoc::N("Explore prototype vehicles."),
     "SPAWN TEST VEHICLE"},
    {VaelLoc::N("CONTAINERS"), VaelLoc::N("TOOL CONTAINER"),
     VaelLoc::N("Permanent capacity upgrades. No quick slot required."), "TEST EQUIPMENT"},
    {VaelLoc::N("BASE EQUIPMENT"), VaelLoc::N("BASE EQUIPMENT"),
     VaelLoc::N("You pay when placement is confirmed."), "PLACE TEST BUILDING"},
    {VaelLoc::N("SUIT"), VaelLoc::N("SUIT GEAR"),
     VaelLoc::N("Gear for your suit: more quick slots, a jetpack and gravity boots."), ""}};

/// Translates a text. It must be named T, because the script that collects texts looks for that name.
std::string T(std::string_view text) { return std::string(VaelLoc::T(text)); }

} // namespace

// Opening

void VaelUpgradeShop::OnCreated() {
    Object().GetOrAdd<VaelPrototypeEquipment>().ShopAsked.Add([shop = Ref(this)] {
        if (shop) shop->Open();
    });
}

PlayerId VaelUpgradeShop::Player() const { return PlayerId(Object().Get<VaelDustInventory>()->playerId); }
int VaelUpgradeShop::Unlocked() const { return WorldOf(*this)->inventories.UnlockedSlots(Player()); }
bool VaelUpgradeShop::SaveWorks() const { return WorldOf(*this)->progress.MayChange(); }
bool VaelUpgradeShop::Testing() const { return Object().Get<VaelPrototypeEquipment>()->testing; }

void VaelUpgradeShop::OnOpened() {
    slot = Object().Get<VaelToolbelt>()->SelectedIndex();
    message.clear();
    focusWanted = true;
}

// Building the screen

void VaelUpgradeShop::Build() {
    Kit kit;
    VaelWorkshopKit workshop;
    kit.Dim(Root(), Stage());
    heading = kit.Title(Stage(), "", "", Kit::Margin, 54);
    auto tab = [&](std::string_view label, VaelInput::PadButton pad, float x, bool page) {
        std::string text(label);
        if (VaelInput::UsingGamepad()) text += "  [" + VaelInput::P(pad) + "]";
        return kit.Tab(Stage(), text, x, 70, [this, page] { ShowPage(page); });
    };
    pageTabs = {tab(VaelLoc::T("SHOP"), Pad::RB, 394, false),
                tab(VaelLoc::T("INVENTORY"), Pad::LB, 584, true)};
    kit.Caps(Stage(), VaelLoc::T("TEAM FUNDS"), 1496, 60, 300, 12, Kit::Soft, AlignX::Right);
    funds = kit.Label(Stage(), "", 1436, 78, 360, 44, 34, Kit::White, true, AlignX::Right);
    kit.Link(
        Stage(), "×", 1816, 70, 40, 34, [this] { Close(); }, AlignX::Centre);
    pages = {kit.Rect(Stage(), "Shop page content", 0, 0, UiKit::FrameW, UiKit::FrameH),
             kit.Rect(Stage(), "Inventory page content", 0, 0, UiKit::FrameW, UiKit::FrameH)};
    status = kit.Label(Stage(), "", Kit::Margin, 958, 1792, 24, 16, Kit::Soft);
    workshop.KeyRow(
        Stage(), [this] { return Keys(); }, 1018);

    for (size_t i = 0; i < categoryTabs.size(); i++)
        categoryTabs[i] = kit.Tab(pages[0], VaelLoc::T(Texts[i].tab), 0, 168,
                                  [this, i] { SelectCategory(ShopOffer::Category(i)); });
    kit.Rule(pages[0], Kit::Margin, 210, 1792);
    BuildOffers(kit);
    BuildDetails(kit);
    inventory.Build(kit, *pages[1], Root());
    SelectCategory(category);
    ShowPage(inventoryShown);
}

void VaelUpgradeShop::BuildOffers(Kit& kit) {
    Element& window = kit.Rect(pages[0], "Catalog scroll", Kit::Margin, ListY, ListWidth, ListHeight);
    window.Object().GetOrAdd<ElementClip>();
    window.Object().GetOrAdd<engine::Image>().SetColour({0, 0, 0, 0}); // receives the mouse wheel
    list = kit.Rect(window, "Offers", 0, 0, ListWidth, ListHeight);
    scroll = window.Object().GetOrAdd<ScrollView>();
    scroll->SetContent(list.Get());
    auto& glide = window.Object().GetOrAdd<VaelSmoothScroll>();
    VaelWorkshopKit workshop;
    scroll->SetBar(&workshop.Thumb(pages[0], 636, ListY, ListHeight, &glide), true);

    lines.clear();
    kit.navigation = Navigation::None; // pointing alone must not choose anything
    for (ShopOffer& offer : ShopOffer::All(*WorldOf(*this)->upgrades.Catalog())) {
        size_t index = lines.size();
        Line& line = lines.emplace_back();
        line.row = kit.Row(*list, "Offer " + offer.name, 0, 0, ListWidth, RowHeight, nullptr);
        line.offer = std::move(offer);
        Element& area = *line.row.button->Object().Get<Element>();
        line.row.title->SetText(VaelLoc::T(line.offer.name));
        line.row.title->GetElement().SetWidth(326);
        line.state = kit.Label(area, "", 370, 0, 180, RowHeight, 16, Kit::Soft, false, AlignX::Right);
        if (VaelUiTheme::Current().shopCards) MakeCard(kit, line);
        ElementEvents* events = shopCards.Add(
            area, [this, index] { Choose(index); }, [this] { Act(); });
        if (!events) continue;
        events->Entered.Add([this, index](PointerEvent&) {
            pointed = int(index);
            ShowDetails();
        });
        events->Left.Add([this](PointerEvent&) {
            pointed = -1;
            ShowDetails();
        });
    }
    kit.navigation = Navigation::Automatic;
}

/// Turns a row into a card with a picture, for themes that want cards.
void VaelUpgradeShop::MakeCard(Kit& kit, Line& line) const {
    Element& area = *line.row.button->Object().Get<Element>();
    area.SetSize({CardWidth, CardHeight});
    area.Object().Find("Line")->SetActive(false); // only rows need this line below them
    VaelWorkshopKit workshop;
    line.face = workshop.Sliced(area, "Face", "plate", Colour());
    line.face->GetElement().Stretch();
    line.face->GetElement().Object().MoveToFront();
    auto band = [](engine::Text& text, float y, float height, float size) {
        text.GetElement().SetTopLeft(8, y, CardWidth - 16, height);
        text.SetAlignment(AlignX::Centre, AlignY::Midline);
        text.SetAutoSize(11, size);
    };
    band(*line.row.title, CardHeight - 66, 28, 17);
    band(*line.state, CardHeight - 36, 26, 16);
    constexpr float Art = 76;
    engine::Image& art = kit.Picture(area, (CardWidth - Art) / 2, 8, Art, Art);
    ShowPicture(art, line.offer.picture, line.offer.turn);
    if (art.GetSprite() || !line.offer.symbol) return;
    auto& sign = kit.Part<VaelShopConceptIcon>(area, "Symbol");
    sign.GetElement().SetTopLeft((CardWidth - Art) / 2, 8, Art, Art);
    sign.SetKind(*line.offer.symbol);
    sign.SetColour(SymbolColour);
    sign.SetTakesPointer(false);
}

void VaelUpgradeShop::BuildDetails(Kit& kit) {
    Element& page = *pages[0];
    picture = kit.Picture(page, 700, 232, 320, 320);
    symbol = kit.Part<VaelShopConceptIcon>(page, "Concept symbol");
    symbol->GetElement().SetTopLeft(770, 302, 180, 180);
    symbol->SetColour(SymbolColour);
    symbol->SetTakesPointer(false);
    kind = kit.Caps(page, "", DetailsX, 236, 796, 13, Kit::Amber);
    name = kit.Label(page, "", DetailsX, 258, 796, 50, 38, Kit::White, true);
    summary = kit.Text(page, "", DetailsX, 314, DetailsWidth, 74, 17, Kit::Soft);
    for (size_t i = 0; i < stats.size(); i++)
        stats[i] = kit.Stat(page, "", DetailsX, 398 + 44 * float(i), DetailsWidth);
    chipCaption = kit.Caps(page, "", DetailsX, 544, DetailsWidth, 12);
    for (int i = 0; i < Chips; i++) {
        Chip& chip = chips[size_t(i)];
        Element& area = kit.Rect(page, "Chip " + std::to_string(i + 1), DetailsX + ChipStep * float(i), 568,
                                 ChipSize, ChipSize);
        chip.button = kit.Clickable(area,
                                    [this, i] {
                                        const ShopOffer& offer = lines[chosen].offer;
                                        if (offer.kind == Kind::Tool) ChooseSlot(i);
                                    })
                          .button;
        auto& box = kit.Part<VaelSurveyOutline>(area, "Box");
        box.GetElement().Stretch();
        box.SetTakesPointer(false);
        chip.box = box;
        chip.icon = kit.Picture(area, 10, 10, 32, 32);
        chip.label = kit.Label(area, "", 5, 2, 38, 18, 12, Kit::Soft, true);
    }
    hint = kit.Label(page, "", DetailsX, 632, 796, 24, 16, Kit::Soft);
    action = kit.Action(page, "", shop_keys::Act.Label(), DetailsX, 672, DetailsWidth, [this] { Act(); });
}

VaelWorkshopKit::Hints VaelUpgradeShop::Keys() const {
    VaelWorkshopKit::Hints hints;
    if (VaelInput::UsingGamepad()) {
        hints = {{{shop_keys::Act.Label()}, VaelLoc::T("Choose")},
                 {{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}, VaelLoc::T("Pages")}};
    } else {
        hints = {
            {{Unlocked() < 2 ? "1" : "1-" + std::to_string(Unlocked())}, VaelLoc::T("Quick slot")},
            {{shop_keys::Act.Label()}, VaelLoc::T(inventoryShown ? "Equip" : VaelLoc::N("Buy or equip"))}};
        if (inventoryShown) hints.push_back({{T("DEL")}, VaelLoc::T("Clear the slot")});
    }
    hints.push_back({{VaelInput::Back.Label()}, VaelLoc::T("Close")});
    return hints;
}

// Updating what it shows

void VaelUpgradeShop::Refresh() {
    if (!WorldOf(*this) || !funds) return;
    if (slot >= Unlocked()) slot = 0;
    if (testing != Testing()) SelectCategory(category);
    funds->SetText(WorldMoney::FormatMoney(WorldOf(*this)->money.Balance()));
    heading.title->SetText(VaelLoc::T(inventoryShown ? "INVENTORY" : "SHOP"));
    heading.line->SetText(inventoryShown ? VaelLoc::T("Your tools and the quick slots they sit in.")
                                         : VaelLoc::T(Texts[category].line));
    for (const Line& line : lines) {
        if (line.number) ShowState(line);
    }
    ShowDetails();
    inventory.Refresh();
    if (!SaveWorks())
        status->SetText(VaelLoc::T("Save unavailable. Purchases and loadout changes are paused."));
    else
        status->SetText(inventoryShown ? std::string_view(message) : "");
    status->SetColour(!SaveWorks() || messageIsError ? Kit::Red : Kit::Soft);
}

void VaelUpgradeShop::Animate() {
    if (IsOpen() && std::exchange(focusWanted, false)) {
        if (inventoryShown)
            inventory.Open();
        else
            lines[chosen].row.button->Select();
    }
    for (size_t i = 0; i < pageTabs.size(); i++) Kit::MarkTab(pageTabs[i], inventoryShown == (i == 1));
    for (size_t i = 0; i < categoryTabs.size(); i++) Kit::MarkTab(categoryTabs[i], i == category);
    for (size_t i = 0; i < lines.size(); i++) {
        const Line& line = lines[i];
        if (!line.number) continue;
        Kit::MarkRow(line.row, i == chosen, line.number);
        if (line.face) line.face->SetColour(i == chosen ? ChosenCard : Colour());
    }
    inventory.Animate();
}

/// Shows the state of an offer, such as its price, or that the player owns it.
void VaelUpgradeShop::ShowState(const Line& line) const {
    const VaelWorld& world = *WorldOf(*this);
    const ShopOffer& offer = line.offer;
    auto say = [&](const std::string& text, const Colour& colour) {
        line.state->SetText(text);
        line.state->SetColour(colour);
    };
    auto cost = [&](const std::string& text, const Decimal& price) {
        say(text, price > world.money.Balance() ? Kit::Red : Kit::Amber);
    };
    if (offer.kind == Kind::Gear) {
        std::string_view id = offer.gear->id;
        int level = world.upgrades.TreeLevel(Player(), id);
        std::optional<Decimal> price = world.upgrades.TreePrice(Player(), id);
        if (!price && id == VaelUpgradeTree::Boots)
            return say(T(Object().Get<VaelWalker>()->GravityBootsOn() ? "On" : "Owned"), Kit::Green);
        if (!price) return say(T(id == VaelUpgradeTree::Belt ? "All six" : "Max"), Kit::Green);
        if (id == VaelUpgradeTree::Belt)
            return cost(VaelLoc::F("Slot {0}  ·  {1}", Unlocked() + 1, Price(*price)), *price);
        return cost(level ? WorldUpgrades::Roman(level + 1) + "  ·  " + Price(*price) : Price(*price),
                    *price);
    }
    if (testing) return say("Free test", Kit::Green);
    if (offer.kind != Kind::Tool) return say("", Kit::Soft);
    if (WorldOf(*this)->inventories.OwnsTool(Player(), offer.tool->toolId)) {
        int on = WorldOf(*this)->inventories.LoadoutSlotOf(Player(), offer.tool->toolId);
        return say(on < 0 ? T("Owned") : VaelLoc::F("In slot {0}", on + 1), Kit::Green);
    }
    std::optional<Decimal> price = world.upgrades.ToolPrice(Player(), offer.tool->toolId);
    if (!price) return say(T("Unavailable"), Kit::Soft);
    cost(*price > 0 ? Price(*price) : T("Free"), *price);
}

void VaelUpgradeShop::ShowDetails() {
    size_t shown = pointed < 0 ? chosen : size_t(pointed);
    if (!WorldOf(*this) || shown >= lines.size()) return;
    const ShopOffer& offer = lines[shown].offer;
    Details details = Describe(offer);
    ShowPicture(*picture, offer.picture, offer.turn);
    symbol->SetEnabled(offer.symbol && !picture->GetSprite());
    if (offer.symbol) symbol->SetKind(*offer.symbol);
    kind->SetText(details.category);
    name->SetText(VaelLoc::T(offer.name));
    summary->SetText(details.summary);
    for (size_t i = 0; i < stats.size(); i++) {
        stats[i].rect->Object().SetActive(i < details.stats.size());
        if (i >= details.stats.size()) continue;
        stats[i].caption->SetText(details.stats[i].first);
        stats[i].value->SetText(details.stats[i].second);
    }
    ShowChips(details.chips, offer);
    Kit::SetAction(action, details.action, details.ready && shown == chosen);
    bool error = message.empty() ? details.hintIsError : messageIsError;
    if (!SaveWorks()) {
        hint->SetText(VaelLoc::T("Save unavailable. Purchases are paused."));
        error = true;
    } else {
        hint->SetText(message.empty() ? details.hint : message);
    }
    hint->SetColour(error ? Kit::Red : Kit::Soft);
}

void VaelUpgradeShop::ShowChips(ChipRow row, const ShopOffer& offer) {
    const VaelWorld& world = *WorldOf(*this);
    int unlocked = Unlocked(), lit = slot, count = Chips, labelled = 1;
    const char* caption = VaelLoc::N("EQUIP TO QUICK SLOT");
    if (row == ChipRow::Belt) {
        lit = unlocked;
        caption = VaelLoc::N("ON YOUR BELT");
    } else if (row == ChipRow::Jetpack) {
        lit = world.upgrades.TreeLevel(Player(), offer.gear->id);
        count = offer.gear->MaxLevel();
        labelled = 1 + VaelUpgradeTree::JetpackBaseBoosts;
        caption = VaelLoc::N("BOOSTS PER JUMP");
    }
    chipCaption->SetText(row == ChipRow::None ? "" : VaelLoc::T(caption));
    bool belt = row == ChipRow::Slots || row == ChipRow::Belt;
    for (int i = 0; i < Chips; i++) {
        Chip& chip = chips[size_t(i)];
        chip.button->Object().SetActive(row != ChipRow::None && i < count);
        if (row == ChipRow::None || i >= count) continue;
        bool locked = row == ChipRow::Slots && i >= unlocked;
        const Colour& colour = i == lit                           ? Kit::Amber
                               : locked                           ? Kit::Faint.WithAlpha(0.45f)
                               : row != ChipRow::Slots && i < lit ? Kit::Green
                                                                  : Kit::Soft;
        chip.box->SetColour(colour);
        chip.label->SetColour(colour);
        chip.label->SetText(std::to_string(i + labelled));
        ToolPtr tool = belt && i < unlocked ? WorldOf(*this)->inventories.LoadoutTool(Player(), i) : nullptr;
        ShowPicture(*chip.icon, tool ? tool->icon : std::string(), tool ? tool->iconRotation : 0);
    }
}

VaelUpgradeShop::Details VaelUpgradeShop::Describe(const ShopOffer& offer) const {
    Details details;
    if (offer.kind == Kind::Gear) {
        static_cast<ShopDetails&>(details) = suit_shop::Describe(Object(), *offer.gear);
        if (offer.gear->id == VaelUpgradeTree::Belt) details.chips = ChipRow::Belt;
        if (offer.gear->id == VaelUpgradeTree::Jetpack) details.chips = ChipRow::Jetpack;
    }
    details.category =
        offer.kind == Kind::Concept ? "CONCEPT / " + std::string(offer.type) : T(Texts[offer.category].kind);
    if (offer.kind == Kind::Container)
        details.summary = VaelLoc::T("A bigger dust container for this tool.");
    else if (offer.kind == Kind::Tool)
        details.summary = VaelLoc::T(
            offer.tool->buildTool ? "Builds and takes down structures. With it in hand, open the build menu."
                                  : "A cleaning tool. Its own container carries the dust it sweeps up.");
    if (offer.kind == Kind::Gear) return details;
    if (testing)
        DescribeTrial(offer, details);
    else
        DescribeTool(offer, details);
    return details;
}

void VaelUpgradeShop::DescribeTool(const ShopOffer& offer, Details& details) const {
    const VaelToolDefinition& tool = *offer.tool;
    WorldInventories& inventories = WorldOf(*this)->inventories;
    bool owned = inventories.OwnsTool(Player(), tool.toolId);
    int on = owned ? inventories.LoadoutSlotOf(Player(), tool.toolId) : -1;
    details.stats = ToolFigures(tool);
    details.stats.emplace_back(VaelLoc::T("LOCATION"), !owned   ? T("Not owned")
                                                       : on < 0 ? T("Stored")
                                                                : VaelLoc::F("Slot {0}", on + 1));
    details.chips = ChipRow::Slots;
    if (owned) {
        bool swaps = on >= 0 && inventories.LoadoutTool(Player(), slot);
        details.action = on == slot ? VaelLoc::F("EQUIPPED IN SLOT {0}", slot + 1)
                         : swaps    ? VaelLoc::F("SWAP INTO SLOT {0}", slot + 1)
                                    : VaelLoc::F("EQUIP TO SLOT {0}", slot + 1);
        details.ready = SaveWorks() && on != slot;
        return;
    }
    std::optional<Decimal> price = WorldOf(*this)->upgrades.ToolPrice(Player(), tool.toolId);
    details.action = !price       ? T("UNAVAILABLE")
                     : *price > 0 ? VaelLoc::F("BUY  {0}", Price(*price))
                                  : T("GET FOR FREE");
    details.ready = price && SaveWorks() && WorldOf(*this)->money.Balance() >= *price;
    details.hintIsError = price && WorldOf(*this)->money.Balance() < *price;
    if (details.hintIsError) details.hint = TooLittle(*price - WorldOf(*this)->money.Balance());
}

void VaelUpgradeShop::DescribeTrial(const ShopOffer& offer, Details& details) const {
    const VaelPrototypeCatalog::Item* item = VaelPrototypeCatalog::Get(offer.category, offer.row);
    std::string_view type = offer.type.empty() ? std::string_view(Texts[offer.category].kind) : offer.type;
    details.stats = {{"MODE", "Free test"}, {"TYPE", VaelLoc::Lower(type)}};
    details.action = Texts[offer.category].trial;
    details.ready = item && SaveWorks() && Object().Get<VaelWalker>()->IsFirstPersonView();
    if (item) details.hint = VaelLoc::T(item->hint);
}

// Choosing

void VaelUpgradeShop::ShowPage(bool page) {
    bool turned = page != inventoryShown;
    inventoryShown = page;
    inventory.EndDrag();
    for (size_t i = 0; i < pages.size(); i++) pages[i]->Object().SetActive(page == (i == 1));
    if (turned) message.clear();
    if (page)
        inventory.Open();
    else
        lines[chosen].row.button->Select();
    Refresh();
}

void VaelUpgradeShop::SelectCategory(ShopOffer::Category wanted) {
    testing = Testing();
    auto sold = [](size_t i) { return i == ShopOffer::Tools || i == ShopOffer::Suit; };
    category = testing || sold(wanted) ? wanted : ShopOffer::Tools;
    float x = Kit::Margin;
    for (size_t i = 0; i < categoryTabs.size(); i++) {
        bool shown = testing || sold(i);
        Element& tab = *categoryTabs[i].button->Object().Get<Element>();
        tab.Object().SetActive(shown);
        if (!shown) continue;
        tab.SetTopLeft(x, 168, categoryTabs[i].width, 34);
        x += categoryTabs[i].width + 40;
    }
    bool cards = VaelUiTheme::Current().shopCards;
    int count = 0;
    std::optional<size_t> first;
    for (size_t i = 0; i < lines.size(); i++) {
        Line& line = lines[i];
        bool shown = line.offer.category == category && Listed(line.offer);
        Element& area = *line.row.button->Object().Get<Element>();
        area.Object().SetActive(shown);
        line.number = 0;
        if (!shown) continue;
        if (!first) first = i;
        int column = cards ? count % CardColumns : 0, row = cards ? count / CardColumns : count;
        float width = cards ? CardWidth : ListWidth, height = cards ? CardHeight : RowHeight;
        float gap = cards ? CardGap : 0;
        area.SetTopLeft(float(column) * (width + gap), float(row) * (height + gap), width, height);
        line.number = ++count;
    }
    int rows = cards ? (count + CardColumns - 1) / CardColumns : count;
    list->SetHeight(float(rows) * (cards ? CardHeight + CardGap : RowHeight));
    scroll->ScrollToTop();
    pointed = -1; // the row that was under the pointer may be gone
    if (first && !lines[chosen].number) Choose(*first);
    focusWanted = true; // selects the chosen row for the keys, as the selected one may be hidden now
    Refresh();
}

void VaelUpgradeShop::Choose(size_t offer) {
    if (offer == chosen) return;
    chosen = offer;
    message.clear();
    scroll->ScrollIntoView(*lines[chosen].row.button->Object().Get<Element>());
    Refresh();
}

void VaelUpgradeShop::ChooseSlot(int to) {
    if (to < Unlocked()) {
        slot = to;
        message.clear();
        return Refresh();
    }
    ShowPage(false);
    SelectCategory(ShopOffer::Suit);
    auto belt = std::ranges::find_if(lines, [](const Line& line) {
        return line.offer.gear && line.offer.gear->id == VaelUpgradeTree::Belt;
    });
    Choose(size_t(belt - lines.begin()));
    belt->row.button->Select();
    Say(T("Add quick slots to your belt here."));
}

void VaelUpgradeShop::ReadKeys() {
    if (VaelInput::Pressed(Pad::LB)) ShowPage(true);
    if (VaelInput::Pressed(Pad::RB)) ShowPage(false);
    const Keyboard* keyboard = VaelInput::PlayKeyboard();
    if (!keyboard) return;
    for (int i = 0; i < VaelToolbelt::Capacity; i++) {
        if (keyboard->Pressed(Key(int(Key::Digit1) + i))) return ChooseSlot(i);
    }
    if (keyboard->Pressed(Key::Delete)) ClearSlot(slot);
}

// The player's actions

void VaelUpgradeShop::Say(std::string text, bool error) {
    if (error) UiKit::Sounds()(VaelSound::UiError, 1);
    message = std::move(text);
    messageIsError = error;
    Refresh();
}

void VaelUpgradeShop::Act() {
    if (chosen >= lines.size()) return;
    const ShopOffer& offer = lines[chosen].offer;
    if (offer.kind == Kind::Gear) {
        Answer used = suit_shop::Use(Object(), *offer.gear);
        return Say(used.Text(), !used);
    }
    if (testing) return Try(offer);
    const std::string& tool = offer.tool->toolId;
    if (WorldOf(*this)->inventories.OwnsTool(Player(), tool)) return Equip(tool, slot);
    Answer bought = WorldOf(*this)->purchases.TryPurchaseTool(Player(), tool);
    Say(bought ? VaelLoc::F("{0} purchased. Pick a quick slot, then equip it.", T(offer.name))
               : bought.Text(),
        !bought);
}

/// Closes the window for the trial, and opens it again if the trial can't begin.
void VaelUpgradeShop::Try(const ShopOffer& offer) {
    if (!Describe(offer).ready) return UiKit::Sounds()(VaelSound::UiError, 1);
    Close();
    Answer begun = Object().Get<VaelPrototypeEquipment>()->Begin(offer.category, offer.row);
    if (begun) return;
    Open();
    Say(begun.Text(), true);
}

void VaelUpgradeShop::Equip(std::string_view tool, int to) {
    Answer assigned = WorldOf(*this)->inventories.TryAssignTool(Player(), tool, to);
    if (!assigned) return Say(assigned.Text(), true);
    auto& belt = *Object().Get<VaelToolbelt>();
    belt.RefreshOwnership();
    belt.SelectSlot(to);
    slot = to;
    const std::string& name = WorldOf(*this)->upgrades.Catalog()->Tool(tool)->displayName;
    Say(VaelLoc::F("{0} equipped in slot {1}.", T(name), to + 1));
}

void VaelUpgradeShop::ClearSlot(int from) {
    Answer cleared = WorldOf(*this)->inventories.TryClearEquipmentSlot(Player(), from);
    if (cleared) Object().Get<VaelToolbelt>()->RefreshOwnership();
    Say(cleared.Text(), !cleared);
}
