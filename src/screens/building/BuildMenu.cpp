#include "screens/building/BuildMenu.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Sprite.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "screens/economy/ShopKit.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"

using Kit = VaelWorkshopKit;
using Pad = VaelInput::PadButton;

namespace {

// In units of the frame
constexpr float Left = 180, Width = 1560, Top = 150, Height = 760;
constexpr int Columns = 5;
constexpr float CardWidth = 280, CardHeight = 310, Step = 296, RowStep = 330, Art = 210;

} // namespace

BuildMenu::BuildMenu() { closedBy = &VaelInput::BuildMenu; }

void BuildMenu::OnCreated() {
    builder = Object().Get<VaelDepotBuilder>();
    if (builder) builder->MenuAsked.Add(this, &BuildMenu::Open);
}

void BuildMenu::Build() {
    NOT_BUILT_YET("the build menu offers neither machines nor belts, and no foundation styles");
    Kit kit;
    cards.clear();
    Element& plate = kit.Plate(Stage(), "Build menu", Left, Top, Width, Height, true);
    kit.Coin(plate, Width - 300, 17, 44);
    funds = kit.Head(plate, "", Width - 244, 26, 210, 40, 34);
    Kit::GoldText(*funds);
    float x = 44;
    for (int i = 0; i < Sections; i++) {
        tabs[size_t(i)] = kit.Tab(
            plate, VaelLoc::T(BuildCard::Sections[i]), x, 30, [this, i] { Show(i); }, 16);
        x += tabs[size_t(i)].rect->Place().size.x + 10;
    }
    Element& bay = kit.Pegboard(plate, 28, 66, Width - 56, Height - 94);
    int inSection = 0, last = -1;
    for (BuildCard& what : BuildCard::All()) {
        inSection = what.section == last ? inSection + 1 : 0;
        last = what.section;
        Card& card = cards.emplace_back();
        Element& place =
            kit.Rect(bay, "Card " + std::to_string(what.kind), 20 + Step * float(inSection % Columns),
                     16 + RowStep * float(inSection / Columns), CardWidth, CardHeight);
        card.place = place;
        kit.Socket(place, 0, 0, CardWidth, CardHeight);
        engine::Image& art = kit.Picture(place, (CardWidth - Art) / 2, 34, Art, Art);
        art.SetSprite(Resources::Load<engine::Sprite>(what.picture));
        engine::Image& label = kit.Label(place, 8, CardHeight - 46, CardWidth - 16, 38);
        kit.Text(label, VaelLoc::T(std::string_view(what.name)), 10, 0, CardWidth - 36, 38, 18, Kit::Cream(),
                 nullptr, AlignX::Centre, AlignY::Middle);
        card.tag = kit.Tag(place);
        card.tag.rect->SetPlace({.lowAnchor = Vec2(1),
                                 .highAnchor = Vec2(1),
                                 .pivot = Vec2(1),
                                 .position = {-4, -8},
                                 .size = card.tag.rect->Place().size,
                                 .turn = -8});
        Kit::SetTag(card.tag, shop_text::Price(BuildCatalogue::Find(what.kind)->priceDollars));
        kit.Clickable(place, [this, kind = what.kind] { Choose(kind); });
        card.what = std::move(what);
    }
    kit.KeyRow(Stage(), [] {
        Kit::Hints hints{{{VaelInput::UsingGamepad() ? VaelInput::P(Pad::A) : std::string(VaelLoc::T("LMB"))},
                          VaelLoc::T("Build")}};
        if (VaelInput::UsingGamepad())
            hints.push_back({{VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)}, VaelLoc::T("Category")});
        hints.push_back({{VaelInput::Secondary.Label()}, VaelLoc::T("Close")});
        return hints;
    });
    Show(section);
}

void BuildMenu::Show(int wanted) {
    section = FloorMod(wanted, Sections);
    for (Card& card : cards) card.place->Object().SetActive(card.what.section == section);
    for (int i = 0; i < Sections; i++) Kit::MarkTab(tabs[size_t(i)], i == section);
    if (!VaelInput::UsingGamepad()) return;
    auto first = std::ranges::find(cards, section, [](const Card& card) { return card.what.section; });
    if (first != cards.end()) ShopCards::Focus(*first->place);
}

void BuildMenu::Refresh() {
    const Decimal& balance = Object().Get<VaelWalker>()->world->money.Balance();
    funds->SetText(shop_text::Funds(balance));
    for (Card& card : cards)
        Kit::MarkTag(card.tag, balance >= BuildCatalogue::Find(card.what.kind)->priceDollars);
}

void BuildMenu::ReadKeys() {
    if (VaelInput::Secondary.Pressed()) return Close();
    int step = int(VaelInput::Pressed(Pad::RB)) - int(VaelInput::Pressed(Pad::LB));
    if (step != 0) Show(section + step);
}

void BuildMenu::Choose(int kind) {
    if (builder && builder->Place(kind)) Close();
}
