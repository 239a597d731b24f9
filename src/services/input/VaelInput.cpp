#include "services/input/VaelInput.h"
#include "engine/core/Application.h"
#include "engine/core/Culture.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Texture.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ScrollView.h"
#include "services/input/InputPrompts.h"
#include "services/input/TouchWords.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <map>

using Pad = VaelInput::PadButton;

constinit const VaelInput::Binding VaelInput::Interact(Key::E, Pad::Y, "E");
constinit const VaelInput::Binding VaelInput::Action(Key::F, Pad::X, "F", [] { return !BuildToolInHand(); });
constinit const VaelInput::Binding VaelInput::Capsule(Key::Q, Pad::B, "Q");
constinit const VaelInput::Binding VaelInput::RotationLock(Key::L, Pad::LT, "L");
constinit const VaelInput::Binding VaelInput::Use(0, Pad::RT, "LMB");
constinit const VaelInput::Binding VaelInput::Secondary(1, Pad::LT, "RMB");
constinit const VaelInput::Binding VaelInput::Jump(Key::Space, Pad::A, "SPACE");
constinit const VaelInput::Binding VaelInput::CycleView(Key::C, Pad::RS, "C");
constinit const VaelInput::Binding VaelInput::Map(Key::M, Pad::Up, "M");
constinit const VaelInput::Binding VaelInput::HelmetLamp(Key::N, Pad::Up, "N");
constinit const VaelInput::Binding VaelInput::HowToPlay(Key::H, Pad::None, "H");
constinit const VaelInput::Binding VaelInput::Scan(Key::G, Pad::Down, "G");
constinit const VaelInput::Binding VaelInput::GravityBoots(Key::B, Pad::Down, "B");
constinit const VaelInput::Binding VaelInput::Scoreboard(Key::Tab, Pad::View, "TAB");
constinit const VaelInput::Binding VaelInput::Home(Key::R, Pad::LS, "R");
constinit const VaelInput::Binding VaelInput::Pause(Key::Escape, Pad::Menu, "ESC");
constinit const VaelInput::Binding VaelInput::Back(Key::Escape, Pad::B, "ESC");
constinit const VaelInput::Binding VaelInput::Boost({Key::LeftShift, Key::RightShift}, Pad::A, "SHIFT");
constinit const VaelInput::Binding VaelInput::Work(0, Pad::RB, "LMB");
constinit const VaelInput::Binding VaelInput::Lights(Key::L, Pad::Up, "L");
constinit const VaelInput::Binding VaelInput::Cargo(Key::T, Pad::B, "T");
constinit const VaelInput::Binding VaelInput::Drive(Key::F, Pad::X, "F");
constinit const VaelInput::Binding VaelInput::Flip(Key::Z, Pad::Y, "Z");
constinit const VaelInput::Binding VaelInput::Cruise(Key::C, Pad::LB, "C");
constinit const VaelInput::Binding VaelInput::BuildMenu(Key::V, Pad::Y, "V");
constinit const VaelInput::Binding VaelInput::Remove(Key::X, Pad::X, "X");
constinit const VaelInput::Binding VaelInput::Belts(Key::B, Pad::None, "B");

namespace {

constexpr float HalfTilt = 0.5f; // tilting a stick this far switches to the pad
// A pad stays in use while a stick or trigger is farther from rest than this. One that lies on a table
// reports less.
constexpr float StickDrift = 0.25f, TriggerDrift = 0.2f;
constexpr double PutDownAfter = 10; // seconds without use
constexpr float MouseJitter = 4, WheelJitter = 0.01f;
constexpr float TriggerRest = 0.08f;

struct State {
    uint64_t frame = 0; ///< of the last call of `Arbitrated`
    int version = 0;
    bool usingGamepad = false, padUsed = false;
    float leftTilt = 0, rightTilt = 0;
    double padActiveAt = -1, usedAt = 0; ///< unscaled time

    // What the prompts were last made for
    int labelPad = 0, labelContext = -1;
    std::string_view labelLanguage;

    VaelInput::Play play;
    uint64_t playFrame = 0; ///< the frame of the last call of `SetPlay`

    bool typing = false, buildToolInHand = false;
    uint64_t typingEndedFrame = 0;
    VaelInput::TapHold padDown{Pad::Down};
    Event<> controllerDisconnected;
    std::vector<std::shared_ptr<Texture>> keyIcons;
    std::map<std::string, std::string> keyWords; ///< English words by their translations
    std::string_view keyWordsLanguage;
};

State& Now() {
    static State state;
    return state;
}

bool AnyPadButton(const Gamepad& pad, bool (ButtonState::*is)() const) {
    return std::ranges::any_of(pad.buttons, [&](const ButtonState& button) { return (button.*is)(); });
}

void WatchPad(State& now, const Gamepad& pad) {
    float left = Length(pad.leftStick), right = Length(pad.rightStick);
    now.padUsed = AnyPadButton(pad, &ButtonState::Pressed) || (left >= HalfTilt && now.leftTilt < HalfTilt) ||
                  (right >= HalfTilt && now.rightTilt < HalfTilt);
    now.leftTilt = left;
    now.rightTilt = right;
    bool active = now.padUsed || std::max(left, right) > StickDrift ||
                  std::max(pad.leftTrigger, pad.rightTrigger) > TriggerDrift ||
                  AnyPadButton(pad, &ButtonState::Held);
    if (active) now.padActiveAt = Time::Unscaled();
}

bool KeysOrMouseUsed() {
    const Mouse& mouse = Input::Mouse();
    return Input::Keyboard().AnyPressed() || mouse.left.Pressed() || mouse.right.Pressed() ||
           mouse.middle.Pressed() || Length(mouse.movement) > MouseJitter ||
           std::abs(mouse.scroll.y) > WheelJitter;
}

/// A number for what the player is doing, as far as prompts depend on it.
int PromptContext(const State& now) {
    int context = Scenes::Active() == VaelSession::GameScene ? 2 : 0;
    if (now.playFrame + 1 >= now.frame) {
        if (now.play.menu) context |= 4;
        if (now.play.vehicle) context |= 8;
        if (now.play.building) context |= 16;
    }
    if (TouchWords::Describing()) context |= 64 << int(*TouchWords::Describing());
    return now.buildToolInHand ? context | 32 : context;
}

TouchWords::Context TouchContext() {
    using Context = TouchWords::Context;
    const State& now = Now();
    if (TouchWords::Describing()) return *TouchWords::Describing();
    bool plays = Scenes::Active() == VaelSession::GameScene && now.playFrame + 1 >= Time::Frame();
    return !plays || now.play.menu ? Context::Menu
           : now.play.building     ? Context::Building
           : now.play.vehicle      ? Context::Vehicle
           : now.buildToolInHand   ? Context::BuildTool
                                   : Context::Foot;
}

/// Decides once a frame whether the player uses the pad. The pad takes over at once; keyboard and mouse only
/// once the pad is quiet.
State& Arbitrated() {
    State& now = Now();
    if (now.frame == Time::Frame()) return now;
    now.frame = Time::Frame();
    now.padUsed = false;
    const Gamepad* pad = Input::Gamepad();
    if (pad) WatchPad(now, *pad);
    const Touchscreen* screen = Input::Touchscreen();
    if (KeysOrMouseUsed() || (screen && !screen->touches.empty())) now.usedAt = Time::Unscaled();

    bool quiet = Time::Unscaled() - now.padActiveAt >= VaelInput::PadQuietSeconds;
    bool usesPad = Application::Mobile() ||
                   (pad && (now.padUsed || (now.usingGamepad && !(quiet && KeysOrMouseUsed()))));
    if (usesPad != now.usingGamepad) {
        now.usingGamepad = usesPad;
        now.version++;
    }

    int padId = pad ? pad->id : 0, context = PromptContext(now);
    std::string_view language = VaelLoc::Code();
    if (padId != now.labelPad || context != now.labelContext || language != now.labelLanguage) {
        now.labelPad = padId;
        now.labelContext = context;
        now.labelLanguage = language;
        now.version++;
    }
    return now;
}

void DeviceChanged(const Gamepad&, DeviceChange change) {
    State& now = Now();
    now.frame = 0;
    now.labelPad = 0;
    now.version++;
    if (change == DeviceChange::Removed && now.usingGamepad) now.controllerDisconnected();
}

const ButtonState* Control(const Gamepad* pad, Pad button) {
    static_assert(int(Pad::A) == int(PadButton::South) + 1 && int(Pad::Right) == int(PadButton::Right) + 1);
    return pad && button != Pad::None ? &pad->buttons[size_t(button) - 1] : nullptr;
}

const ButtonState& MouseControl(const Mouse& mouse, int button) {
    return button == 0 ? mouse.left : button == 1 ? mouse.right : mouse.middle;
}

/// Whether the binding's key or mouse button is in this state.
bool KeySide(const std::array<Key, 2>& keys, int mouseButton, bool (ButtonState::*is)() const) {
    if (mouseButton >= 0) {
        const Mouse* mouse = VaelInput::PlayMouse();
        return mouse && (MouseControl(*mouse, mouseButton).*is)();
    }
    const Keyboard* keyboard = VaelInput::PlayKeyboard();
    return keyboard &&
           std::ranges::any_of(keys, [&](Key key) { return key != Key::None && ((*keyboard)[key].*is)(); });
}

/// 1 while only the first key is held, −1 while only the second one is; 0 otherwise, and while the keyboard
/// is ignored.
float KeyAxis(Key plus, Key minus) {
    const Keyboard* keyboard = VaelInput::PlayKeyboard();
    return keyboard ? float(keyboard->Held(plus)) - float(keyboard->Held(minus)) : 0;
}

/// Whether the pad lies beside the keyboard. If it is worn, it mustn't walk, turn the view or drive then.
bool PadPutDown() {
    const State& now = Arbitrated();
    return !now.usingGamepad && Time::Unscaled() > now.padActiveAt + PutDownAfter;
}

float Trigger(float value) { return value < (PadPutDown() ? TriggerDrift : TriggerRest) ? 0 : value; }

/// Returns the English name, in capitals, of a key or gesture whose name is given in the player's language.
std::string EnglishKey(std::string_view label) {
    constexpr const char* KeyWords[] = {
        VaelLoc::N("ESC"),         VaelLoc::N("TAB"), VaelLoc::N("SPACE"), VaelLoc::N("SHIFT"),
        VaelLoc::N("CTRL"),        VaelLoc::N("ALT"), VaelLoc::N("DEL"),   VaelLoc::N("ENTER"),
        VaelLoc::N("LMB"),         VaelLoc::N("RMB"), VaelLoc::N("WHEEL"), VaelLoc::N("LEFT MOUSE"),
        VaelLoc::N("RIGHT MOUSE"), VaelLoc::N("TAP"), VaelLoc::N("DRAG"),  VaelLoc::N("SWIPE"),
        VaelLoc::N("JOYSTICK")};
    std::string key = ToUpper(label);
    if (VaelLoc::IsEnglish()) return key;
    State& now = Now();
    if (now.keyWordsLanguage != VaelLoc::Code()) {
        now.keyWordsLanguage = VaelLoc::Code();
        now.keyWords.clear();
        for (const char* word : KeyWords) now.keyWords[ToUpper(VaelLoc::T(word))] = word;
    }
    auto found = now.keyWords.find(key);
    return found == now.keyWords.end() ? key : found->second;
}

std::shared_ptr<Texture> PromptPicture(std::string_view folder, std::string_view name) {
    return Resources::Load<Texture>(Format("InputPrompts/{}/{}", folder, name));
}

} // namespace

// Bindings

const ButtonState* VaelInput::Binding::PadControl() const {
    return PadTaken() ? nullptr : Control(Input::Gamepad(), pad);
}

bool VaelInput::Binding::KeyPressed() const { return KeySide(keys, mouse, &ButtonState::Pressed); }
bool VaelInput::Binding::KeyHeld() const { return KeySide(keys, mouse, &ButtonState::Held); }
bool VaelInput::Binding::PadPressed() const {
    const ButtonState* control = PadControl();
    return control && control->Pressed();
}
bool VaelInput::Binding::PadHeld() const {
    const ButtonState* control = PadControl();
    return control && control->Held();
}
bool VaelInput::Binding::Released() const {
    const ButtonState* control = PadControl();
    return KeySide(keys, mouse, &ButtonState::Released) || (control && control->Released());
}

float VaelInput::Binding::HeldSeconds() const {
    auto lasted = [](const ButtonState& button) {
        return button.Held() || button.Released() ? button.Seconds() : 0.0f;
    };
    const ButtonState* control = PadControl();
    float seconds = control ? lasted(*control) : 0;
    const Mouse* device = PlayMouse();
    const Keyboard* keyboard = PlayKeyboard();
    if (mouse >= 0) return std::max(seconds, device ? lasted(MouseControl(*device, mouse)) : 0);
    for (Key key : keys) seconds = std::max(seconds, keyboard ? lasted((*keyboard)[key]) : 0);
    return seconds;
}

std::string VaelInput::Binding::Label() const {
    return UsingGamepad() && pad != PadButton::None ? PadLabel(pad) : KeyText();
}
std::string VaelInput::Binding::ShortLabel() const {
    return UsingGamepad() && pad != PadButton::None ? ShortPadLabel(pad) : KeyText();
}
std::string VaelInput::Binding::InWords() const {
    std::string label = Label();
    if (label.size() == 1 && !UsingGamepad()) label[0] = Platform::PrintedLetter(label[0]);
    return label;
}
std::string VaelInput::Binding::KeyText() const {
    return KeyLabel().size() < 2 ? keyLabel : std::string(VaelLoc::T(KeyLabel()));
}

// Pad buttons

bool VaelInput::Pressed(PadButton button) {
    const ButtonState* control = Control(Input::Gamepad(), button);
    return control && control->Pressed();
}
bool VaelInput::Held(PadButton button) {
    const ButtonState* control = Control(Input::Gamepad(), button);
    return control && control->Held();
}
bool VaelInput::Released(PadButton button) {
    const ButtonState* control = Control(Input::Gamepad(), button);
    return control && control->Released();
}

void VaelInput::TapHold::Track() {
    uint64_t now = Time::Frame();
    if (now == frame) return;
    bool watched = now == frame + 1;
    frame = now;
    tap = hold = false;
    const ButtonState* control = Control(Input::Gamepad(), button);
    if (!control) return;
    used = !watched || (used && !control->Pressed());
    if (used || !(control->Held() || control->Released())) return;
    hold = control->Seconds() >= holdSeconds;
    tap = !hold && !control->Held();
    used = hold || tap;
}

bool VaelInput::ScanPadTap() { return Now().padDown.Tap(); }
bool VaelInput::BootsPadHold() { return Now().padDown.Hold(); }

// Axes

float VaelInput::Throttle(bool cruises) {
    const Gamepad* pad = Input::Gamepad();
    float ahead = pad ? Trigger(pad->rightTrigger) : 0, back = pad ? Trigger(pad->leftTrigger) : 0;
    Vec2 stick = LeftStick();
    if (std::abs(stick.y) < std::abs(stick.x) / 2) { // a thumb never steers exactly sideways
        if (cruises) stick.y = 0;
        if (ahead > back) stick.y = std::max(stick.y, 0.0f);
        if (back > ahead) stick.y = std::min(stick.y, 0.0f);
    }
    return Clamp(KeyAxis(Key::W, Key::S) + stick.y + ahead - back, -1.0f, 1.0f);
}
float VaelInput::Steer() { return Clamp(KeyAxis(Key::D, Key::A) + LeftStick().x, -1.0f, 1.0f); }
float VaelInput::AirPitch() { return Clamp(KeyAxis(Key::W, Key::S) + LeftStick().y, -1.0f, 1.0f); }

float VaelInput::Wheel() {
    const Mouse* mouse = PlayMouse();
    return float((mouse ? mouse->notches : 0) + int(Pressed(PadButton::LB)) - int(Pressed(PadButton::RB)));
}

int VaelInput::SuctionStep() {
    const Mouse* mouse = PlayMouse();
    int notches = mouse ? mouse->notches : 0;
    if (notches > 0 || Pressed(PadButton::Right)) return 1;
    return notches < 0 || Pressed(PadButton::Left) ? -1 : 0;
}

static Vec2 Stick(Vec2 Gamepad::*stick) {
    const Gamepad* pad = Input::Gamepad();
    return pad && Length(pad->*stick) > (PadPutDown() ? StickDrift : 0) ? pad->*stick : Vec2(0);
}
Vec2 VaelInput::LeftStick() { return Stick(&Gamepad::leftStick); }
Vec2 VaelInput::RightStick() { return Stick(&Gamepad::rightStick); }

// Devices, and what the player is doing

const Keyboard* VaelInput::PlayKeyboard() { return PadBusy() || Typing() ? nullptr : &Input::Keyboard(); }
const Mouse* VaelInput::PlayMouse() { return PadBusy() || Typing() ? nullptr : &Input::Mouse(); }

bool VaelInput::UsingGamepad() { return Arbitrated().usingGamepad; }
bool VaelInput::PadInHand() { return UsingGamepad() && !Application::Mobile(); }
bool VaelInput::PadUsedThisFrame() { return Arbitrated().padUsed; }
double VaelInput::IdleSeconds() {
    const State& now = Arbitrated();
    return Time::Unscaled() - std::max(now.usedAt, now.padActiveAt);
}
bool VaelInput::PadBusy() {
    const State& now = Arbitrated();
    return now.usingGamepad && Time::Unscaled() - now.padActiveAt < PadQuietSeconds;
}
int VaelInput::DeviceVersion() { return Arbitrated().version; }
Event<>& VaelInput::ControllerDisconnected() { return Now().controllerDisconnected; }

bool VaelInput::Typing() { return Now().typing || Now().typingEndedFrame == Time::Frame(); }
void VaelInput::SetTyping(bool on) {
    State& now = Now();
    if (now.typing && !on) now.typingEndedFrame = Time::Frame();
    now.typing = on;
}
void VaelInput::SetPlay(Play play) {
    Now().play = play;
    Now().playFrame = Time::Frame();
}
bool VaelInput::BuildToolInHand() { return Now().buildToolInHand; }
void VaelInput::SetBuildToolInHand(bool on) { Now().buildToolInHand = on; }

// Prompts

std::string VaelInput::PadLabel(PadButton button) {
    std::string word = Application::Mobile() ? TouchWords::Label(button, TouchContext()) : "";
    if (!word.empty()) return word;
    return std::string(PadName(button, FamilyOf(Input::Gamepad())));
}

std::string VaelInput::ShortPadLabel(PadButton button) {
    constexpr const char* Arrows[] = {"↑", "↓", "←", "→"};
    return button >= PadButton::Up && !Application::Mobile() ? Arrows[int(button) - int(PadButton::Up)]
                                                             : PadLabel(button);
}

std::shared_ptr<Texture> VaelInput::Glyph(PadButton button) {
    if (button == PadButton::None || !UsingGamepad() || Application::Mobile()) return nullptr;
    PadFamily family = FamilyOf(Input::Gamepad());
    return PromptPicture(PadIconFolder(family), PadIconName(button, family));
}

std::shared_ptr<Texture> VaelInput::KeyIcon(std::string_view label) {
    std::string key = EnglishKey(label);
    if (key.size() == 1) key[0] = Platform::PrintedLetter(key[0]);
    std::string_view name = KeyIconName(key);
    auto picture = name.empty() ? nullptr : PromptPicture("Keyboard", name);
    auto& known = Now().keyIcons;
    if (picture && std::ranges::find(known, picture) == known.end()) known.push_back(picture);
    return picture;
}

bool VaelInput::IsKeyIcon(const Texture* picture) {
    return std::ranges::any_of(Now().keyIcons, [&](const auto& known) { return known.get() == picture; });
}

/// The picture of the touch button with this word, or of the one that replaces this key.
static std::shared_ptr<Texture> TouchIcon(std::string_view label) {
    TouchWords::Context context = TouchContext();
    bool playing = context != TouchWords::Context::Menu;
    std::string english = EnglishKey(label);
    std::string_view name = TouchWords::IconName(english, playing);
    for (int i = int(Pad::A); i <= int(Pad::Right) && name.empty(); i++) {
        if (TouchWords::Label(Pad(i), context) == label)
            name = TouchWords::IconName(TouchWords::English(Pad(i), context), playing);
    }
    return name.empty() ? nullptr : PromptPicture("touch", name);
}

std::shared_ptr<Texture> VaelInput::GlyphForLabel(std::string_view label) {
    if (label.empty()) return nullptr;
    if (Application::Mobile()) return TouchIcon(label);
    if (!UsingGamepad()) return KeyIcon(label);
    for (int i = int(PadButton::A); i <= int(PadButton::Right); i++) {
        if (PadLabel(PadButton(i)) == label || ShortPadLabel(PadButton(i)) == label)
            return Glyph(PadButton(i));
    }
    return nullptr;
}

// Screens

void VaelInput::ScrollIntoView(SceneObject& item) {
    auto* list = item.InParents<ScrollView>();
    auto* element = item.Get<Element>();
    if (!list || !element || !list->vertical || !list->Content() || !item.IsUnder(list->Content()->Object()))
        return;
    list->StopMotion();
    list->ScrollIntoView(*element);
}

Vec2 VaelInput::MovePointer(Vec2 position, Rect bounds) {
    // The speed grows with the square of the tilt. At full tilt, it is the window's height per second.
    Vec2 stick = LeftStick();
    position += stick * Length(stick) * float(Window::Size().y) * Time::UnscaledDelta();
    return {Clamp(position.x, bounds.x, bounds.Right()), Clamp(position.y, bounds.y, bounds.Top())};
}

void VaelInput::ResetState() { Now() = {}; }

void VaelInput::WatchDevices() {
    static EventToken watching;
    Input::GamepadChanged().Remove(watching);
    watching = Input::GamepadChanged().Add(DeviceChanged);
}
