#include "screens/mobile/VaelTouchControls.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Unicode.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/dev/VaelBenchmarkRun.h"
#include "screens/economy/VaelCoinShop.h"
#include "screens/hud/belt/VaelMobileHudLayout.h"
#include "screens/hud/graphics/VaelHudBorder.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "screens/leisure/VaelChessScreen.h"
#include "screens/leisure/VaelHockeyScreen.h"
#include "screens/mobile/TouchLayout.h"
#include "services/input/TouchLook.h"
#include "services/mobile/TarvikServices.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/FrontScreen.h"
#include "ui/kit/UiKit.h"
#include "ui/mobile/VaelSafeArea.h"
#include "ui/theme/VaelUiTheme.h"
#include "world/VaelWorld.h"

namespace {

using Pad = VaelInput::PadButton;
using Symbol = VaelHudGlyph::Symbol;

// Lengths are in units of a screen of 1920 × 1080. A finger that comes down in the left `StickShare` of the
// screen's width moves the stick, by `StickRadius` at most.
constexpr float StickRadius = 130, StickShare = 0.38f;
// Where the arrows are in a vehicle: beside its speed, and above the words on the dashboard.
constexpr Vec2 BesideSpeed{160, 150};
constexpr Vec2 BackSize{62, 120};
// Screens leave `ScreenMargin` free at the sides of their frame. The back button goes there, with `BackGap`
// on either side of it.
constexpr float ScreenMargin = 64, BackGap = 2;
constexpr float SmallHeight = 72, SmallGap = 14, SmallLeft = 40, SmallTop = -60;

Ref<VaelTouchControls>& Instance() {
    static Ref<VaelTouchControls> instance;
    return instance;
}

} // namespace

// ---- beginning and end, and what other code asks

void VaelTouchControls::Boot() {
    if (!Application::Mobile() || Instance() || VaelBenchmarkRun::Requested()) return;
    SceneObject& object = SceneObject::Create("Touch controls");
    object.SurviveSceneChanges();
    Instance() = object.Add<VaelTouchControls>();
}

bool VaelTouchControls::Visible() { return Instance() && Instance()->mode == Mode::Play; }
float VaelTouchControls::OptionsOpenAmount() { return Instance() ? Instance()->drawer.OpenAmount() : 0; }
float VaelTouchControls::HiddenByOptions() {
    return VaelUiTheme::Current().hudOptionsList ? Smoothstep(OptionsOpenAmount()) : 0;
}
void VaelTouchControls::ReleaseForOverlay() {
    if (Instance()) Instance()->Release();
}

void VaelTouchControls::OnCreated() {
    pad = Input::AddGamepad("Touch Gamepad");
    Input::BeforeRead().Add(this, &VaelTouchControls::Feed);
    VaelLoc::Changed().Add(this, &VaelTouchControls::Build);
    Application::FocusChanged().Add([self = Ref<VaelTouchControls>(this)](bool) {
        if (self) self->Release();
    });
    Build();
}

void VaelTouchControls::OnDestroyed() {
    TouchLook::Finger() = 0;
    Input::RemoveGamepad(pad);
}

// ---- the controls

void VaelTouchControls::Build() {
    if (area) area->Parent()->Object().Destroy();
    buttons.clear();
    named.clear();
    namedFor = arrowsFor = -1;
    mode = Mode::None;
    drawer = {};
    Canvas& canvas = UiKit::Canvas(Object(), "Touch canvas", canvasOrder::Touch);
    auto& safe = VaelUiKey::Child<VaelSafeArea>(canvas, "Safe area");
    area = safe.Object().Get<Element>();
    constexpr const char* Names[] = {"", "Gameplay", "Map view", "Menu"};
    for (Mode each : {Mode::Play, Mode::Map, Mode::Back}) {
        auto& group = VaelUiKey::Child<Element>(area, Names[size_t(each)]);
        group.Stretch();
        groups[size_t(each)] = group;
    }
    auto& all = VaelUiKey::Child<Element>(Under(Mode::Play), "Under the thumbs");
    all.Stretch();
    thumbs = all.Object().GetOrAdd<Group>();
    AddStick();
    AddPlayButtons();
    AddSmallButtons();
    drawer.Build(Under(Mode::Play), buttons, named);
    // While the first shift keeps the player in place, only the options, the menu and the manual respond.
    for (Ref<TouchButton>& button : buttons) {
        if (!button->act && button->pad != Pad::Menu && button->Object().IsUnder(Under(Mode::Play).Object()))
            button->mayPress = [this] { return !player || !player->Held(); };
    }
    for (Mode each : {Mode::Play, Mode::Map, Mode::Back}) Under(each).Object().SetActive(false);
}

void VaelTouchControls::AddPlayButtons() {
    const TouchLayout& layout = TouchLayout::Current();
    for (const TouchLayout::Spot& spot : layout.buttons) {
        bool primary = spot.pad == Pad::RT;
        auto& button = TouchButton::Make(thumbs, Format("Button {}", int(spot.pad)), spot.pad,
                                         {.icon = spot.icon,
                                          .size = Vec2(spot.size),
                                          .shape = spot.shape,
                                          .primary = primary,
                                          .letters = primary ? 30.0f : 20.0f});
        button.Place().SetAnchor({1, 0});
        button.Place().SetPosition(spot.position);
        if (primary) button.mayLatch = [this] { return MayLatch(); };
        buttons.push_back(&button);
        named.push_back(&button);
    }
    secondary = named[4];
    lower = named[6];
    higher = named[7];
    auto arrow = [&](const char* name, Pad button, Symbol icon) {
        auto& made =
            TouchButton::Make(thumbs, name, button, {.icon = icon, .size = layout.arrowSize, .letters = 15});
        made.Place().SetAnchor({0.5f, 0});
        buttons.push_back(&made);
        return Ref<TouchButton>(made);
    };
    previousTool = arrow("Previous tool", Pad::LB, Symbol::Left);
    nextTool = arrow("Next tool", Pad::RB, Symbol::Right);
}

void VaelTouchControls::AddStick() {
    const TouchLayout& layout = TouchLayout::Current();
    const VaelUiTheme& theme = VaelUiTheme::Current();
    auto picture = [](UiParent part, std::shared_ptr<const Sprite> sprite, float alpha) {
        auto& image = VaelUiKey::Child<Image>(part, "Picture");
        image.SetSprite(std::move(sprite));
        image.SetColour(Colour().WithAlpha(alpha));
        image.GetElement().Stretch();
    };
    // The stick has a canvas of its own, because it often moves.
    auto& base = VaelUiKey::Child<Canvas>(thumbs, "Stick");
    stickBase = *base.Object().Get<Element>();
    stickBase->SetPlace({.lowAnchor = Vec2(0),
                         .highAnchor = Vec2(0),
                         .position = layout.stick,
                         .size = Vec2(layout.stickSize)});
    if (theme.hudStickBase)
        picture(base, theme.hudStickBase, 1);
    else
        VaelHudStyle::Border(base, Colour().WithAlpha(0.3f), 5, layout.stickSize / 2).chamfer = false;
    auto& knob = VaelUiKey::Child<Canvas>(base, "Knob");
    stickKnob = *knob.Object().Get<Element>();
    stickKnob->SetSize(Vec2(layout.knobSize));
    if (theme.hudStickKnob)
        picture(knob, theme.hudStickKnob, 1);
    else
        picture(knob, Resources::Load<Sprite>("Touch disc"), 0.4f);
    for (Canvas* part : {&base, &knob}) part->SetTakesPointer(false);
}

TouchButton& VaelTouchControls::Small(Mode which, const char* word, Pad button, Symbol icon, float& x) {
    std::string text(VaelLoc::T(word));
    float width = std::max(96.0f, 17 * float(Utf16Length(text)) + 26);
    auto& made = TouchButton::Make(Under(which), word, button, {.icon = icon, .size = {width, SmallHeight}});
    made.SetWord(text);
    made.Place().SetAnchor({0, 1});
    made.Place().SetPosition({x + width / 2, SmallTop});
    x += width + SmallGap;
    buttons.push_back(&made);
    return made;
}

void VaelTouchControls::AddSmallButtons() {
    back = TouchButton::Make(Under(Mode::Back), "Back", Pad::B,
                             {.icon = Symbol::Left, .size = BackSize, .letters = 14});
    back->SetWord(VaelLoc::T("BACK"));
    back->Place().SetAnchor({1, 1});
    buttons.push_back(back);

    float x = SmallLeft;
    newGame = Small(Mode::Back, VaelLoc::N("NEW GAME"), Pad::X, Symbol::Action, x);

    x = SmallLeft;
    Small(Mode::Map, VaelLoc::N("VIEW"), Pad::None, Symbol::Map, x).act = [this] { player->SwitchMapView(); };
    Small(Mode::Map, VaelLoc::N("CLOSE"), Pad::None, Symbol::Left, x).act = [this] {
        player->CloseMapView();
    };
}

// ---- what is visible

VaelTouchControls::Mode VaelTouchControls::Wanted() const {
    if (!player || !player->Running() || !VaelSession::InGame() || VaelSession::Covered() ||
        player->Travelling() || VaelEnding::Playing() || TarvikServices::Fullscreen())
        return Mode::None;
    if (player->MenuBlocked()) {
        const Screen* top = Screen::Topmost();
        // These screens have a button of their own that closes them.
        bool leads = dynamic_cast<const FrontScreen*>(top) || dynamic_cast<const VaelCoinShop*>(top);
        return top && !leads ? Mode::Back : Mode::None;
    }
    if (dynamic_cast<const VaelHockeyScreen*>(Screen::Topmost())) return Mode::Back;
    return player->Survey() || player->Overview() ? Mode::Map : Mode::Play;
}

void VaelTouchControls::Update() {
    player = LocalPlayer();
    Mode wanted = Wanted();
    bool nowHeld = player && player->Held();
    if (wanted != mode || nowHeld != held) Release();
    if (wanted != mode) {
        for (Mode each : {Mode::Play, Mode::Map, Mode::Back}) Under(each).Object().SetActive(each == wanted);
    }
    mode = wanted;
    held = nowHeld;
    newGame->Object().SetActive(dynamic_cast<const VaelChessScreen*>(Screen::Topmost()));
    drawer.Step(mode == Mode::Play, player && !player->Driven() && !player->Building());
    float hidden = HiddenByOptions();
    thumbs->SetAlpha(1 - hidden);
    thumbs->SetTakesPointer(hidden < 0.5f);
    if (mode == Mode::Back) PlaceBack();
    if (mode == Mode::Play || mode == Mode::Map) FollowFingers();
    if (mode != Mode::Play) return;
    NameButtons();
    PlaceArrows();
}

void VaelTouchControls::NameButtons() {
    const auto* builder = player->Object().Get<VaelDepotBuilder>();
    bool removes = builder && builder->IsOpen() && builder->Doing() == VaelDepotBuilder::Mode::Removing;
    if (std::exchange(removing, removes) != removes) namedFor = -1;
    if (std::exchange(namedFor, VaelInput::DeviceVersion()) == VaelInput::DeviceVersion()) return;
    for (Ref<TouchButton>& button : named) {
        bool act = removes && button->pad == Pad::RT, leave = removes && button->pad == Pad::X;
        button->SetWord(act     ? std::string(VaelLoc::T("REMOVE"))
                        : leave ? std::string(VaelLoc::T("CLOSE"))
                                : VaelInput::PadLabel(button->pad));
    }
    // While the player neither rides nor builds, the arrows switch tools and have no words.
    bool turns = player->Mounted() || player->Building();
    for (const Ref<TouchButton>& arrow : {previousTool, nextTool})
        arrow->SetWord(turns ? VaelInput::PadLabel(arrow->pad) : "");
    bool builds = player->Building() || VaelInput::BuildToolInHand();
    const auto* vehicle = dynamic_cast<const VaelPrototypeVehicle*>(player->Driven());
    bool suction = vehicle && vehicle->SuctionAdjustable();
    for (const Ref<TouchButton>& button : {lower, higher}) button->Object().SetActive(builds || suction);
    if (suction) {
        lower->SetWord("SUCTION −");
        higher->SetWord("SUCTION +");
    }
    lower->SetIcon(Symbol::Left);
    higher->SetIcon(builds ? Symbol::Action : Symbol::Right);
    secondary->SetIcon(player->Building() ? Symbol::Close : builds ? Symbol::Tool : Symbol::Lock);
}

/// Places the back button in the margin that screens leave at the side, which is narrow on tablets.
void VaelTouchControls::PlaceBack() {
    Vec2 window = Canvas::ScreenSize();
    float frame = std::min(window.x / UiKit::FrameW, window.y / UiKit::FrameH),
          free = (window.x - UiKit::FrameW * frame) / 2 + ScreenMargin * frame,
          room = free / area->GetCanvas()->Root().ScaleFactor() - 2 * BackGap,
          scale = std::min(room / BackSize.x, 1.0f);
    back->Place().SetScale(scale);
    back->Place().SetPosition({-scale * BackSize.x / 2 - BackGap, SmallTop});
}

void VaelTouchControls::PlaceArrows() {
    const auto* belt = player->Object().Get<VaelToolbelt>();
    int slots = belt ? belt->Unlocked() : 1;
    float width = area->RectSize().x;
    int now = (player->Mounted() ? 0 : slots) * 100'000 + int(width);
    if (std::exchange(arrowsFor, now) == now) return;
    const TouchLayout& layout = TouchLayout::Current();
    float half = VaelMobileHudLayout::DockScale(width, slots) * VaelMobileHudLayout::SlotWidth(slots) / 2;
    Vec2 place = player->Mounted() ? BesideSpeed : Vec2(half + layout.arrowGap, layout.arrowHeight);
    previousTool->Place().SetPosition({-place.x, place.y});
    nextTool->Place().SetPosition(place);
}

// ---- what fingers do

void VaelTouchControls::Release() {
    for (Ref<TouchButton>& button : buttons) button->Release();
    stickFinger = TouchLook::Finger() = 0;
    stick = Vec2(0);
    if (stickKnob) {
        stickKnob->SetPosition(Vec2(0));
        stickBase->SetPosition(TouchLayout::Current().stick);
    }
}

/// Whether a tap makes the player clean until the next tap: only with a cleaning tool in hand.
bool VaelTouchControls::MayLatch() const {
    if (!player || player->handsFilledBy || player->Mounted() || player->Building() || player->MenuBlocked())
        return false;
    const auto* belt = player->Object().Get<VaelToolbelt>();
    ToolPtr tool = belt ? belt->SelectedTool() : nullptr;
    return tool && !tool->buildTool;
}

/// Converts a pixel to units from the lower left corner of the controls' area.
Vec2 VaelTouchControls::FromCorner(Vec2 pixel) const {
    Rect rect = area->Rect();
    return area->FromScreen(pixel) - Vec2(rect.x, rect.y);
}

/// A finger that comes down beside the controls makes the player walk if it is on the left, and otherwise
/// turns the view. While a map view is open, such a finger always turns that.
void VaelTouchControls::FollowFingers() {
    const Touchscreen* screen = Input::Touchscreen();
    if (!screen) return;
    for (const FingerTouch& touch : screen->touches) {
        bool began = touch.contact.Pressed() && !held && !EventSystem::ElementAt(touch.position);
        bool walks = mode == Mode::Play && touch.position.x < StickShare * Canvas::ScreenSize().x;
        if (began && walks && !stickFinger) {
            stickFinger = touch.id;
            stickOrigin = FromCorner(touch.position);
            stickBase->SetPosition(stickOrigin);
        } else if (began && !walks && !TouchLook::Finger()) {
            TouchLook::Finger() = touch.id;
        }
        if (touch.id == stickFinger) MoveStick(touch);
        if (touch.id == TouchLook::Finger() && touch.contact.Released()) TouchLook::Finger() = 0;
    }
}

void VaelTouchControls::MoveStick(const FingerTouch& touch) {
    Vec2 offset = FromCorner(touch.position) - stickOrigin;
    if (float length = Length(offset); length > StickRadius) offset *= StickRadius / length;
    if (touch.contact.Released()) {
        offset = Vec2(0);
        stickFinger = 0;
        stickBase->SetPosition(TouchLayout::Current().stick);
    }
    stickKnob->SetPosition(offset);
    stick = offset / StickRadius;
}

/// Reports the controls to the engine as the state of one gamepad.
void VaelTouchControls::Feed() {
    GamepadState state{.leftStick = stick};
    for (Ref<TouchButton>& button : buttons) {
        if (!button) continue;
        button->Show();
        if (button->act || button->pad == Pad::None || !button->Held()) continue;
        state.Press(engine::PadButton(int(button->pad) - 1));
        if (button->pad == Pad::LT) state.leftTrigger = 1;
        if (button->pad == Pad::RT) state.rightTrigger = 1;
    }
    Input::SetGamepad(pad, state);
}
