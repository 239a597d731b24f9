#include "screens/mobile/TouchDrawer.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "services/text/VaelLoc.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

using Pad = VaelInput::PadButton;
using Symbol = VaelHudGlyph::Symbol;

constexpr float SlideSeconds = 0.2f;
constexpr Colour Rim{0.15f, 0.48f, 0.62f, 0.8f};

struct Item {
    const char* word;
    Pad pad;
    Symbol icon;
};
constexpr Item Items[] = {
    {VaelLoc::N("MENU"), Pad::Menu, Symbol::Menu}, {VaelLoc::N("MAP"), Pad::Up, Symbol::Map},
    {VaelLoc::N("SCAN"), Pad::Down, Symbol::Scan}, {VaelLoc::N("VIEW"), Pad::RS, Symbol::View},
    {VaelLoc::N("CREW"), Pad::View, Symbol::Crew}, {VaelLoc::N("MANUAL"), Pad::None, Symbol::Manual}};

void PlaceFromCorner(Element& element, Vec2 position) {
    element.SetAnchor({0, 1});
    element.SetPosition(position);
}

} // namespace

void TouchDrawer::Build(UiParent play, std::vector<Ref<TouchButton>>& buttons,
                        std::vector<Ref<TouchButton>>& named) {
    layout = TouchLayout::CurrentOptions();
    auto& toggle = TouchButton::Make(play, "Options", Pad::None,
                                     {.icon = layout.opens, .size = layout.handleSize, .letters = 13});
    toggle.act = [this] { Toggle(); };
    PlaceFromCorner(toggle.Place(), layout.handle);
    buttons.push_back(&toggle);
    handle = toggle;

    auto& viewport = VaelUiKey::Child<Element>(play, "Sliding options viewport");
    viewport.SetPlace(
        {.lowAnchor = {0, 1}, .highAnchor = {0, 1}, .pivot = {0, 1}, .position = layout.corner});
    viewport.Object().GetOrAdd<ElementClip>();
    auto& plate = VaelUiKey::Child<Image>(viewport, "Options drawer");
    plate.SetSprite(VaelHudStyle::Tile());
    plate.SetMode(Image::Mode::Sliced);
    plate.SetColour(VaelUiTheme::Current().hudDrawer);
    plate.GetElement().Stretch();
    plate.Object().GetOrAdd<Group>();
    VaelHudStyle::Border(plate, Rim, 1.2f, 18);
    body = plate.GetElement();
    items.clear();
    for (const Item& item : Items) {
        auto& button = TouchButton::Make(
            plate, item.word, item.pad,
            {.icon = item.icon, .size = layout.buttonSize, .shape = layout.shape, .letters = layout.letters});
        button.SetWord(VaelLoc::T(item.word));
        items.push_back(&button);
        if (item.pad == Pad::RS) view = button;
        if (item.pad == Pad::None)
            button.act = [this] {
                Close();
                if (VaelWalker* player = LocalPlayer()) player->Object().GetOrAdd<VaelHowToPlay>().Open();
            };
        else
            named.push_back(&button);
        // While building, the gamepad's menu button would only cancel that.
        if (item.pad == Pad::Menu)
            button.act = [] {
                if (VaelWalker* player = LocalPlayer()) player->Object().GetOrAdd<VaelPauseMenu>().Open();
            };
        buttons.push_back(&button);
    }
    Arrange();
    Slide(0);
}

void TouchDrawer::Arrange() {
    Vec2 place = layout.first;
    for (const Ref<TouchButton>& item : items) {
        if (!item->Object().ActiveSelf()) continue;
        PlaceFromCorner(item->Place(), place);
        place += layout.step;
    }
    Vec2 last = place - layout.step + layout.first; // as much space after the last one as before the first
    body->Parent()->SetSize({last.x, -last.y});
}

void TouchDrawer::Toggle() { open = !open; }

void TouchDrawer::Step(bool visible, bool hasView) {
    if (view->Object().ActiveSelf() != hasView) {
        view->Release();
        view->Object().SetActive(hasView);
        Arrange();
    }
    open &= visible;
    float wanted = open ? 1 : 0;
    if (amount != wanted) Slide(MoveTowards(amount, wanted, Time::UnscaledDelta() / SlideSeconds));
}

void TouchDrawer::Slide(float to) {
    amount = to;
    float shown = Smoothstep(amount);
    body->SetPosition((shown - 1) * Normalize(layout.step) * body->RectSize());
    auto& group = *body->Object().Get<Group>();
    group.SetAlpha(shown);
    group.SetTakesPointer(open);
    handle->SetIcon(open ? layout.closes : layout.opens);
    handle->SetWord(VaelLoc::T(open ? layout.closesWord : "OPTIONS"));
}
