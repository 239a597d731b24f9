#include "screens/building/BuildMenu.h"
#include "engine/core/Culture.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/ScrollView.h"
#include "play/building/tool/RecentBuilds.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/building/FoundationStyles.h"
#include "rules/building/StructureKinds.h"
#include "screens/economy/ShopPanel.h"
#include "ui/scroll/VaelSmoothScroll.h"
#include "ui/workshop/VaelWorkshopPop.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"

#include <algorithm>
#include <ranges>

using Kit = VaelWorkshopKit;
using Pad = VaelInput::PadButton;

namespace {

// Lengths in units of the stage. The bay is the area in which the cards scroll.
constexpr float BayWidth = 1120, BayHeight = 714, Margin = 16, RowWidth = BayWidth - 2 * Margin;
constexpr float CardHeight = 280, Gap = 16, MostArt = 460;
constexpr size_t Columns = 4;
constexpr float HalfBay = (BayHeight - 2 * Margin - Gap) / 2; // height of a card if two rows fill the bay
constexpr float HeaderHeight = 40, HeaderGap = 8, FoldedGap = 12;
constexpr float StyleHeight = 150, StyleArt = 124, StylesFrom = 130;

// Seconds after the pointer leaves a card until the details of the chosen one return. Without this delay,
// they would flicker while the pointer moves from card to card.
constexpr double RevertDelay = 0.15;
constexpr float FoldRate = 14;
constexpr const char* FoldedKey = "Vael build folded";

std::string Upper(std::string_view english) { return ToUpper(VaelLoc::T(english), VaelLoc::Culture()); }

void PlayHover() { UiKit::Sounds()(VaelSound::UiHover, 0.35f); }

} // namespace

BuildMenu::BuildMenu() { closedBy = &VaelInput::BuildMenu; }

void BuildMenu::OnCreated() {
    builder = Object().Get<VaelDepotBuilder>();
    if (builder) builder->MenuAsked.Add(this, &BuildMenu::Open);
    std::string kept = Preferences::GetText(FoldedKey);
    for (auto name : std::views::split(kept, ',')) {
        if (!name.empty()) folded.emplace(name.begin(), name.end());
    }
}

void BuildMenu::OnOpened() {
    if (builder && builder->Kind()) chosen = builder->Kind();
    if (!list) return; // `Build` runs next, and shows a category
    // Keeps the scroll position, so that a player who is building a room finds the walls again.
    float position = scroll->Position();
    Show(category);
    scroll->SetPosition(position);
}

void BuildMenu::Warm() {
    if (list) return;
    Rebuild();
    Root().Object().SetActive(false);
}

// Building the screen

void BuildMenu::Build() {
    Kit kit;
    head.Build(kit, Stage(), VaelLoc::T("BUILD"));

    Element& plate = kit.Plate(Stage(), "Structures", 64, 170, 1168, 790, true);
    BuildTabs(kit, plate);
    engine::Image& bay = kit.Socket(plate, 24, 52, BayWidth, BayHeight);
    Element& content = BuildList(kit, bay.GetElement());
    BuildCards(kit, content);
    BuildSections(kit, content);
    BuildStyles(kit, content);
    nothingRecent = kit.Text(bay, VaelLoc::T("What you build shows up here."), 0, 337, BayWidth, 40, 26,
                             Kit::Muted(), nullptr, AlignX::Centre);
    chosenPlate = kit.Plate(Stage(), "Structure details", 1272, 170, 584, 790, true);
    details.Build(kit, *chosenPlate);

    kit.KeyRow(
        Stage(),
        [] {
            bool pad = VaelInput::UsingGamepad();
            Kit::Hints hints{
                {{pad ? VaelInput::P(Pad::A) : std::string(VaelLoc::T("LMB"))}, VaelLoc::T("Build")}};
            if (pad)
                hints.push_back({{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}, VaelLoc::T("Category")});
            else
                hints.push_back({{std::string(VaelLoc::T("WHEEL"))}, VaelLoc::T("Scroll")});
            hints.push_back({{VaelInput::Secondary.Label(), VaelInput::Back.Label()}, VaelLoc::T("Close")});
            return hints;
        },
        1016);
    Show(category);
}

void BuildMenu::BuildTabs(Kit& kit, Element& plate) {
    constexpr float First = 40;
    kit.navigation = Navigation::None; // keys choose cards, and gamepads have buttons for the tabs
    // Languages with long words get smaller letters.
    float size = 13, gap = 10, width = 0;
    for (int attempt = 0; attempt < 4; attempt++) {
        float x = First;
        for (size_t i = 0; i < tabs.size(); i++) {
            if (attempt > 0) tabs[i].rect->Object().DestroyNow();
            tabs[i] = kit.Tab(
                plate, Upper(BuildCard::Categories[i]), x, 22, [this, i] { Show(int(i)); }, size);
            x += gap + tabs[i].rect->Place().size.x - 16;
        }
        width = x - gap - First;
        if (width <= RowWidth) break;
        size = std::max(9.0f, size * RowWidth / width - 0.3f);
        gap = std::max(6.0f, gap * 0.8f);
    }
    // In small windows letters can't shrink further, so the tabs themselves get narrower.
    float less = std::max(width - RowWidth, 0.0f) / float(tabs.size());
    for (size_t i = 0; i < tabs.size(); i++) {
        Element& tab = *tabs[i].rect;
        tab.SetPosition(tab.Place().position - Vec2(less * float(i), 0));
        tab.SetWidth(tab.Place().size.x - less);
    }
    kit.navigation = Navigation::Automatic;
}

Element& BuildMenu::BuildList(Kit& kit, Element& bay) {
    Element& window = kit.Rect(bay, "Catalog scroll", 0, 0, BayWidth, BayHeight);
    window.Object().GetOrAdd<ElementClip>().SetRadius(8);
    window.Object().GetOrAdd<engine::Image>().SetColour({0, 0, 0, 0}); // receives the mouse wheel
    Element& content = kit.Rect(window, "Cards", 0, 0, BayWidth, BayHeight);
    scroll = window.Object().GetOrAdd<ScrollView>();
    scroll->SetContent(&content);
    auto& glide = window.Object().GetOrAdd<VaelSmoothScroll>();
    scroll->SetBar(&kit.Thumb(bay, BayWidth - 8, 16, 682, &glide), true);
    list = content;
    return content;
}

void BuildMenu::BuildCards(Kit& kit, Element& content) {
    cards.clear();
    for (BuildCard& what : BuildCard::All()) {
        Card& card = cards.emplace_back();
        Element& place = kit.Rect(content, "Card " + std::to_string(what.kind), 0, 0, 0, 0);
        card.place = place;
        card.back = kit.Sliced(place, "Back", "chip", Colour());
        Kit::Inset(card.back->GetElement(), 0, 0, 0, 0);
        card.light = kit.Light(place);
        card.lift = kit.LiftRect(place, 0, 0, 0, 0);
        card.art = kit.Picture(*card.lift, 0, 0, 0, 0);
        Kit::Inset(card.art->GetElement(), 0, 0, 0, 0);
        card.label = kit.Label(place, 0, 0, 0, 0);
        card.name = kit.Text(*card.label, VaelLoc::T(what.name), 0, 0, 0, 0, 17, Kit::Cream(), nullptr,
                             AlignX::Centre, AlignY::Middle);
        Kit::Inset(card.name->GetElement(), 10, 0, 10, 0);
        card.name->SetWrap(false);
        card.tag = kit.Tag(place);
        HangTag(card.tag, 8);
        auto [button, hover] = kit.Clickable(place, [this, kind = what.kind] { Choose(kind); });
        hover.enter = [this, kind = what.kind] {
            UiKit::Sounds()(VaelSound::UiHover, 0.45f);
            Point(kind);
        };
        hover.exit = [this, kind = what.kind] {
            if (details.Kind() == kind) Point(0); // otherwise the pointer is already on the next card
        };
        card.hover = hover;
        card.what = std::move(what);
    }
    styleShown = -1; // so that `Animate` sets the cards' pictures
    for (size_t i = 0; i < vacant.size(); i++) {
        float width = (RowWidth + Gap) / Columns - Gap;
        vacant[i] = kit.Sliced(content, "Vacant", "chip", Kit::LabelIdle().WithAlpha(0.2f));
        Kit::Place(vacant[i]->GetElement(), Margin + (width + Gap) * float(i % Columns),
                   Margin + (HalfBay + Gap) * float(i / Columns), width, HalfBay);
    }
}

void BuildMenu::BuildSections(Kit& kit, Element& content) {
    sections.clear();
    for (const char* name : BuildCard::Sections) {
        Section& section = sections.emplace_back();
        section.name = name;
        Element& place = kit.Rect(content, std::string("Section ") + name, 0, 0, RowWidth, HeaderHeight);
        section.place = place;
        section.hover = kit.Clickable(place, [this, name] { Fold(name); }).hover;
        section.hover->enter = PlayHover;
        Element& chevron = kit.Rect(place, "Chevron", 4, 10, 20, 20);
        Kit::Centre(chevron);
        section.chevron = chevron;
        for (float side : {-1.0f, 1.0f}) {
            engine::Image& arm = kit.Sliced(chevron, "Arm", "pill", Kit::Muted());
            arm.SetBorderScale(8);
            arm.GetElement().SetPlace({.position = {3.4f * side, -1}, .size = {11, 3}, .turn = 45 * side});
        }
        section.title = kit.Caps(place, Upper(name), 34, 9, RowWidth - 34, 16, Kit::Cream());
        float x = 34 + section.title->PreferredWidth() + 12;
        auto count = std::ranges::count(cards, std::string_view(name),
                                        [](const Card& card) { return card.what.category; });
        Text& number = kit.Caps(place, std::to_string(count), x, 10, 80, 14, Kit::Muted());
        Kit::Place(number.GetElement(), x, 10, 80, 20);
        x += number.PreferredWidth() + 16;
        engine::Image& line = kit.Image(place, "Hairline", "solid", {1, 1, 1, 0.12f});
        Kit::Place(line.GetElement(), x, 20, std::max(0.0f, RowWidth - x), 1.5f);
        chevron.SetTurn(folded.contains(section.name) ? 90 : 0);
    }
}

void BuildMenu::BuildStyles(Kit& kit, Element& content) {
    chips.clear();
    Element& row = kit.Rect(content, "Foundation style", 0, 0, RowWidth, StyleHeight);
    styles = row;
    kit.Caps(row, Upper(VaelLoc::N("Style")), 34, 121, 84, 14, Kit::Muted());
    const Card* foundation = Find(structure::Foundation);
    float width = (RowWidth - StylesFrom) / float(FoundationStyles.size()), plate = width - 8;
    for (size_t i = 0; i < FoundationStyles.size(); i++) {
        Chip& chip = chips.emplace_back();
        Element& place =
            kit.Rect(row, "Style " + std::to_string(i), StylesFrom + width * float(i), 0, width, StyleHeight);
        chip.lift = kit.LiftRect(place, (width - StyleArt) / 2, 6, StyleArt, StyleArt);
        engine::Image& art = kit.Picture(*chip.lift, 0, 0, StyleArt, StyleArt);
        if (foundation) ShowPicture(art, foundation->what.Picture(int(i)));
        chip.label = kit.Label(place, (width - plate) / 2, 118, plate, 32);
        chip.label->Object().GetOrAdd<VaelWorkshopPop>().size = 1.08f;
        chip.name = kit.Text(*chip.label, VaelLoc::T(FoundationStyles[i].name), 4, 0, plate - 8, 32, 16,
                             Kit::Cream(), nullptr, AlignX::Centre, AlignY::Middle);
        chip.name->SetWrap(false);
        chip.hover = kit.Clickable(place, [this, i] { ChooseStyle(int(i)); }).hover;
        chip.hover->enter = PlayHover;
    }
}

// Updating what it shows

BuildMenu::Card* BuildMenu::Find(int kind) {
    auto found = std::ranges::find(cards, kind, [](const Card& card) { return card.what.kind; });
    return found == cards.end() ? nullptr : &*found;
}

void BuildMenu::Show(int wanted) {
    if (wanted < 0) {
        bool any = std::ranges::any_of(RecentBuilds::All(), [this](int kind) { return Find(kind); });
        wanted = any ? BuildCard::Recent : BuildCard::Services;
    }
    category = wanted;
    LayOut();
    auto shown = [](const Card* card) { return card && card->place->Object().ActiveSelf(); };
    if (!shown(Find(chosen))) {
        auto first = std::ranges::find_if(cards, [&](const Card& card) { return shown(&card); });
        if (first != cards.end()) chosen = first->what.kind;
    }
    scroll->ScrollToTop();
    Point(chosen);
    if (const Card* card = Find(chosen); shown(card)) ShopCards::Focus(*card->place);
}

void BuildMenu::LayOut() {
    for (Card& card : cards) card.place->Object().SetActive(false);
    // Sections that stay visible aren't hidden even briefly, because hidden controls lose the selection.
    for (Section& section : sections) section.place->Object().SetActive(category == BuildCard::Structures);
    styles->Object().SetActive(false);

    std::vector<Card*> shown;
    auto gather = [&](std::string_view of) {
        shown.clear();
        for (Card& card : cards) {
            if (card.what.category == of) shown.push_back(&card);
        }
    };
    float y = Margin;
    if (category == BuildCard::Structures) {
        for (Section& section : sections) {
            section.place->SetTopLeft(Margin, y, RowWidth, HeaderHeight);
            y += HeaderHeight;
            if (folded.contains(section.name)) {
                y += FoldedGap;
                continue;
            }
            y += HeaderGap;
            // The first section has the foundations, which come in several styles.
            if (&section == &sections.front()) {
                styles->SetTopLeft(Margin, y, RowWidth, StyleHeight);
                styles->Object().SetActive(true);
                y += StyleHeight + Margin;
            }
            gather(section.name);
            y = PlaceRows(shown, y, 0, CardHeight);
        }
    } else if (category == BuildCard::Recent) {
        for (int kind : RecentBuilds::All()) {
            if (Card* card = Find(kind)) shown.push_back(card);
        }
        y = PlaceRows(shown, y, 0, HalfBay);
    } else { // the fewer cards there are, the larger they get
        gather(BuildCard::Categories[size_t(category)]);
        size_t rows =
            shown.size() < Columns ? 1 : std::max<size_t>(2, (shown.size() + Columns - 1) / Columns);
        float height = rows == 1 ? BayHeight - 2 * Margin : rows == 2 ? HalfBay : CardHeight;
        y = PlaceRows(shown, y, rows, height);
    }
    for (size_t i = 0; i < vacant.size(); i++)
        vacant[i]->Object().SetActive(category == BuildCard::Recent && !shown.empty() && i >= shown.size());
    nothingRecent->Object().SetActive(category == BuildCard::Recent && shown.empty());
    chosenPlate->Object().SetActive(!shown.empty() || category != BuildCard::Recent);
    list->SetHeight(std::max(BayHeight, y));
}

float BuildMenu::PlaceRows(std::span<Card* const> shown, float y, size_t rows, float height) {
    size_t inRow = rows > 0 ? (shown.size() + rows - 1) / rows : Columns;
    for (size_t first = 0; first < shown.size(); first += inRow, y += height + Gap) {
        size_t count = rows > 0 ? std::min(inRow, shown.size() - first) : Columns;
        float width = (RowWidth + Gap) / float(count) - Gap;
        for (size_t i = first; i < std::min(first + inRow, shown.size()); i++)
            PlaceCard(*shown[i], Margin + (width + Gap) * float(i - first), y, {width, height});
    }
    return y;
}

void BuildMenu::PlaceCard(Card& card, float x, float y, Vec2 size) {
    float label = size.x > 300 ? 46 : 36, room = size.y - label;
    float art = std::min({size.x - Gap, room - Gap, MostArt});
    card.place->SetTopLeft(x, y, size.x, size.y);
    card.place->Object().SetActive(true);
    Kit::PlaceCentred(*card.lift, (size.x - art) / 2, (room - art) / 2, art, art);
    Kit::Place(card.label->GetElement(), 0, room, size.x, label);
    Kit::SetLetters(*card.name, size.x > 300 ? 22 : 17);
}

void BuildMenu::Refresh() {
    const VaelWorld& world = *WorldOf(*this);
    head.Show(world.money.Balance());
    for (Card& card : cards) {
        if (card.place->Object().ActiveSelf()) BuildDetails::SetPrice(card.tag, card.what.kind, world);
    }
    details.Refresh(world);
}

void BuildMenu::Animate() {
    if (revertAt > 0 && Time::Unscaled() >= revertAt) Point(chosen);
    for (Card& card : cards) {
        if (!card.place->Object().ActiveSelf()) continue;
        bool over = card.hover->Over();
        bool shown = card.what.kind == details.Kind();
        Kit::MarkLabel(card.label, card.name, shown, over);
        card.back->SetColour(Kit::LabelIdle().WithAlpha(shown || over ? 0.75f : 0.4f));
        Kit::Lift(card.lift, false, over);
    }
    for (size_t i = 0; i < tabs.size(); i++) Kit::MarkTab(tabs[i], int(i) == category);

    int style = WorldOf(*this)->structures.FoundationStyle();
    if (style != styleShown) {
        for (Card& card : cards) ShowPicture(*card.art, card.what.Picture(style));
        if (styleShown >= 0) chips[size_t(style)].label->Object().Get<VaelWorkshopPop>()->Pop();
        styleShown = style;
        Point(details.Kind());
    }
    if (category != BuildCard::Structures) return;
    for (size_t i = 0; i < chips.size(); i++) {
        bool over = chips[i].hover->Over();
        Kit::MarkLabel(chips[i].label, chips[i].name, int(i) == style, over);
        Kit::Lift(chips[i].lift, int(i) == style, over);
    }
    for (Section& section : sections) {
        float turn = section.chevron->Place().turn, target = folded.contains(section.name) ? 90 : 0;
        float next = Lerp(turn, target, Ease(FoldRate, Time::UnscaledDelta()));
        if (turn != target) section.chevron->SetTurn(std::abs(next - target) < 0.5f ? target : next);
        section.title->SetColour(section.hover->Over() ? Kit::Orange()
                                 : target > 0          ? Kit::Soft()
                                                       : Kit::Cream());
    }
}

// What the player does

void BuildMenu::ReadKeys() {
    if (VaelInput::Secondary.Pressed()) return Close();
    int step = int(VaelInput::Pressed(Pad::RB)) - int(VaelInput::Pressed(Pad::LB));
    if (step != 0) Show(FloorMod(category + step, int(tabs.size())));
}

void BuildMenu::Point(int kind) {
    revertAt = kind ? 0 : Time::Unscaled() + RevertDelay;
    if (const Card* card = Find(kind)) details.Show(card->what, *WorldOf(*this));
}

void BuildMenu::Choose(int kind) {
    chosen = kind;
    Point(kind);
    bool placing = builder && builder->Place(kind);
    UiKit::Sounds()(placing ? VaelSound::UiClick : VaelSound::UiError, 1);
    if (placing) Close();
}

void BuildMenu::ChooseStyle(int style) {
    UiKit::Sounds()(VaelSound::UiClick, 0.6f);
    WorldOf(*this)->structures.SetFoundationStyle(style);
}

void BuildMenu::Fold(std::string_view section) {
    UiKit::Sounds()(VaelSound::UiClick, 0.6f);
    if (auto found = folded.find(section); found != folded.end())
        folded.erase(found);
    else
        folded.emplace(section);
    std::string text;
    for (const std::string& name : folded) text += (text.empty() ? "" : ",") + name;
    Preferences::SetText(FoldedKey, text);
    Preferences::Save();
    LayOut();
}
