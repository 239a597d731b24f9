#include "ui/screen/Screen.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Window.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "rules/numbers/CanvasOrders.h"
#include "services/text/VaelLoc.h"
#include "ui/kit/UiKit.h"
#include "ui/mobile/VaelBannerSpace.h"
#include "ui/screen/PressMark.h"
#include "ui/screen/Screens.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr float SmallestFrame = 0.45f; // smallest scale of the stage; texts any smaller can't be read
constexpr double RefreshSeconds = 0.25;
constexpr int OrderStep = 10; // between the canvas orders of screens on top of each other
constexpr Colour Shade{0.02f, 0.025f, 0.035f, 1};

bool AnyPress() {
    const Keyboard& keys = Input::Keyboard();
    const Mouse& mouse = Input::Mouse();
    const Gamepad* pad = Input::Gamepad();
    const Touchscreen* screen = Input::Touchscreen();
    auto lifted = [](const FingerTouch& touch) { return touch.contact.Released(); };
    return (screen && std::ranges::any_of(screen->touches, lifted)) || keys.AnyPressed() ||
           mouse.left.Released() || mouse.right.Released() ||
           (pad && std::ranges::any_of(pad->buttons, &ButtonState::Pressed));
}

} // namespace

struct Screens::State {
    std::vector<Ref<Screen>> open, fading; // `open` is in the order of opening
    Ref<Screens> keeper;
    PressMark press;               // the press that last opened or closed a screen
    Share before = Share::Nothing; // what screens took until that press
    std::string language;
    const VaelUiTheme* theme = nullptr;
    bool pad = false;
    IVec2 window{0};
    int look = 0;
};

Screens::State& Screens::Now() {
    static auto* state = new State;
    return *state;
}

void Screens::ResetState() {
    if (Now().keeper) Now().keeper->Object().DestroyNow();
    Now() = {};
}

void Screens::Ensure() {
    if (Now().keeper) return;
    SceneObject& object = SceneObject::Create("Screens");
    object.SurviveSceneChanges();
    Now().keeper = object.Add<Screens>();
}

int Screens::Look() {
    State& now = Now();
    const VaelUiTheme* theme = &VaelUiTheme::Current();
    if (now.language != VaelLoc::Code() || now.theme != theme || now.pad != VaelInput::UsingGamepad() ||
        now.window != Window::Size()) {
        now.language = VaelLoc::Code();
        now.theme = theme;
        now.pad = VaelInput::UsingGamepad();
        now.window = Window::Size();
        now.look++;
    }
    return now.look;
}

// Open screens

Screen* Screen::Topmost() {
    auto& open = Screens::Now().open;
    auto top =
        std::find_if(open.rbegin(), open.rend(), [](auto& screen) { return screen && screen->IsOpen(); });
    return top == open.rend() ? nullptr : top->Get();
}

bool Screen::PressUsed() { return !Screens::Now().press.Over(); }

Share Screen::Taken() {
    const Screens::State& now = Screens::Now();
    Share taken = now.before != Share::Nothing && PressUsed() ? now.before : Share::Nothing;
    for (const Ref<Screen>& screen : now.open) {
        if (screen && screen->IsOpen()) taken = std::max(taken, screen->takes);
    }
    return taken;
}

std::optional<Vec2> Screen::TalkPlace() {
    const Screen* top = Topmost();
    if (!top || !top->talk || !top->stage) return {};
    engine::Rect frame = top->stage->Rect();
    return top->stage->ToScreen({frame.x + top->talk->x, frame.Top() - top->talk->y});
}

void Screen::Open() {
    if (IsOpen()) return;
    Screens::Ensure();
    Screens::State& now = Screens::Now();
    if (Screen* covered = Topmost()) covered->selected = EventSystem::Selected();
    EventSystem::Select(nullptr);
    EventSystem::ForgetHeld();
    now.before = Taken();
    now.press.Set();
    int highest = canvasOrder::Screens;
    for (Ref<Screen>& screen : now.open) {
        if (screen && screen->root) highest = std::max(highest, screen->root->Order() + OrderStep);
    }
    std::erase(now.open, this);
    std::erase(now.fading, this);
    now.open.push_back(this);
    open = true;
    selected = nullptr;
    OnOpened();
    if (!IsOpen()) return;
    Root().SetOrder(order ? order : highest);
    Root().Object().SetActive(true);
    fade->SetTakesPointer(true);
    fade->SetInteractable(true);
    if (builtFor != Screens::Look()) Rebuild();
    Refresh();
    nextRefresh = Time::Unscaled() + RefreshSeconds;
}

void Screen::Close() {
    if (!open) return;
    Screens::State& now = Screens::Now();
    now.before = Taken();
    now.press.Set();
    bool covered = Topmost() && Topmost() != this;
    open = false;
    std::erase(now.open, this);
    if (root) {
        now.fading.push_back(this);
        fade->SetTakesPointer(false);
        fade->SetInteractable(false);
    }
    Screen* uncovered = Topmost();
    if (!covered) {
        EventSystem::Select(uncovered ? uncovered->selected.Get() : nullptr);
        EventSystem::ForgetHeld();
    }
    OnClosed();
}

// The stage

engine::Canvas& Screen::Root() {
    if (root) return *root;
    root = UiKit::Canvas(Object(), Type().name, canvasOrder::Screens);
    fade = root->Object().GetOrAdd<Group>();
    fade->SetAlpha(0);
    UiKit kit;
    if (shade > 0) {
        Image& tint = kit.Image(root, "Shade", nullptr, Shade.WithAlpha(shade));
        tint.SetMaterial(std::make_shared<Material>("ui/Plain"));
        tint.GetElement().Stretch();
        tint.SetTakesPointer(true);
    }
    stage = kit.Rect(root, "Stage", 0, 0, UiKit::FrameW, UiKit::FrameH);
    stage->SetPlace({.size = {UiKit::FrameW, UiKit::FrameH}});
    FitStage();
    return *root;
}

Element& Screen::Stage() {
    Root();
    return *stage;
}

void Screen::Rebuild() {
    builtFor = Screens::Look();
    Build();
}

void Screen::FitStage() const {
    Vec2 size = root->Size();
    float strip = hidesBanner ? 0 : VaelBannerSpace::Units(*root);
    size.y -= strip;
    if (size.x <= 1 || size.y <= 1) return;
    stage->SetScale(Clamp(std::min(size.x / UiKit::FrameW, size.y / UiKit::FrameH), SmallestFrame, 1.0f));
    stage->SetPosition({0, -strip / 2});
}

// Every frame

void Screens::Update() {
    State& now = Now();
    now.press.Step();
    for (const Ref<Screen>& screen : std::vector(now.open)) {
        if (!screen) continue;
        if (!screen->Running() || !screen->Lasts()) screen->Close();
    }
    std::erase_if(now.open, [](auto& screen) { return !screen; });
    // The press that last opened or closed a screen is ignored while it lasts, but a new press counts at
    // once.
    if (Screen* top = Screen::Topmost(); top && (now.press.Over() || (!now.press.Fresh() && AnyPress())))
        ReadKeys(*top);
    if (Screen* top = Screen::Topmost()) KeepSelection(*top);
    for (const Ref<Screen>& screen : std::vector(now.open)) {
        if (screen && screen->IsOpen()) Step(*screen);
        if (screen && screen->IsOpen() && screen->coversWorld && screen->fade->Alpha() >= 1) CoverWorld();
    }

    std::erase_if(now.fading, [](auto& screen) { return !screen || !screen->root || screen->open; });
    for (const Ref<Screen>& screen : std::vector(now.fading)) {
        float alpha = screen->fade->Alpha() - Time::UnscaledDelta() / screen->fadeSeconds;
        screen->fade->SetAlpha(std::max(alpha, 0.0f));
        if (alpha > 0 && screen->Running()) {
            screen->Animate();
        } else {
            screen->root->Object().SetActive(false);
            std::erase(now.fading, screen);
        }
    }
}

bool Screens::HideBanner() {
    return std::ranges::any_of(
        Now().open, [](auto& screen) { return screen && screen->IsOpen() && screen->hidesBanner; });
}

void Screens::CoverWorld() { Camera::RestMain(); }

void Screens::Step(Screen& screen) {
    Ref<Screen> still = screen;
    if (screen.root) screen.FitStage();
    if (screen.builtFor != Look()) screen.Rebuild();
    if (Time::Unscaled() >= screen.nextRefresh || AnyPress()) {
        screen.nextRefresh = Time::Unscaled() + RefreshSeconds;
        screen.Refresh();
    }
    if (!still || !still->IsOpen()) return;
    screen.Animate();
    if (!still || !still->fade) return;
    // The screen is drawn, but invisible, until its letters have been rendered: on slow computers, texts
    // would otherwise appear with letters missing.
    constexpr float Unseen = 1 / 250.0f;
    float alpha = screen.fade->Alpha();
    bool written = alpha > 0 && !GlyphAtlas::Waiting();
    screen.fade->SetAlpha(written ? std::min(alpha + Time::UnscaledDelta() / screen.fadeSeconds, 1.0f)
                                  : std::max(alpha, Unseen));
}

void Screens::ReadKeys(Screen& top) {
    if (VaelInput::Typing()) return;
    // The pad's menu button does the same as Escape.
    bool back = VaelInput::Back.Pressed() || VaelInput::Pause.Pressed();
    if (back && top.Back()) return;
    if (back || (top.closedBy && top.closedBy->Pressed())) return top.Close();
    top.ReadKeys();
}

/// While the player uses the gamepad or an arrow key, makes sure that a control is selected, and scrolls it
/// into view. A click on an empty place doesn't clear the selection, and a selected control stays selected
/// while it can't be used, for example while the game is saving.
void Screens::KeepSelection(Screen& top) {
    if (!top.root || top.takes != Share::All) return;
    // An arrow key held since before the screen opened doesn't count: the player may still be walking, and a
    // selected control would scroll a list back while they turn the mouse wheel.
    bool arrow = VaelInput::PlayKeyboard() && EventSystem::ArrowHeld();
    auto isHere = [&](SceneObject* object) {
        auto* control = object ? object->Get<Selectable>() : nullptr;
        return control && control->navigation == Navigation::Automatic && object->IsUnder(top.root->Object());
    };
    // Players who touch the screen need no selection, and lists would scroll back to it.
    if (Application::Mobile() && !arrow) return;
    if (!isHere(EventSystem::Selected())) {
        bool lasts = isHere(top.selected.Get()) && top.selected->Active();
        EventSystem::Select(lasts ? top.selected.Get() : nullptr);
    }
    top.selected = EventSystem::Selected();
    if (!arrow && !VaelInput::UsingGamepad()) return;
    if (!top.selected) {
        for (Selectable* control : top.root->Object().AllInChildren<Selectable>(false)) {
            if (!isHere(&control->Object()) || !control->Usable()) continue;
            control->Select();
            break;
        }
    }
    if (SceneObject* selected = EventSystem::Selected()) VaelInput::ScrollIntoView(*selected);
}
