#include "engine/input/Input.h"
#include "engine/core/Time.h"
#include "engine/core/Unicode.h"
#include "engine/scene/Frame.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>
#include <vector>

namespace engine {
namespace {

// A trigger counts as pressed from half way on, and as released well below that, so that it doesn't flicker.
constexpr float TriggerDown = 0.5f, TriggerUp = 0.375f;
// A stick or trigger must be moved further than this to make its pad the current one, since resting sticks
// tremble.
constexpr float NoticeableTilt = 0.3f;

constexpr int64_t Lifted = INT64_MIN;

struct Finger {
    int64_t finger; // the device's number; `Lifted` once it has left the screen
    Vec2 position;
    FingerTouch touch;
};

struct State {
    engine::Keyboard keyboard;
    engine::Mouse mouse;
    // The last position that was reported, and the sums of movements and of scrolling since the last frame.
    Vec2 mousePosition{0}, mouseMovement{0}, scroll{0};
    float turned = 0;    // notches that the wheel has turned, less those already counted
    double turnedAt = 0; // when the wheel last turned, in unscaled time
    std::vector<Vec2> mouseWay;

    std::vector<std::unique_ptr<engine::Gamepad>> pads;
    engine::Gamepad* pad = nullptr;
    int lastPad = 0;

    engine::Touchscreen touchscreen;
    std::vector<Finger> fingers;
    bool hasTouchscreen = false;
    int lastTouch = 0;

    std::vector<char32_t> characters;
    Event<char32_t> typed;
    std::string composed;
    bool typingCode = false;
    Event<const engine::Gamepad&, DeviceChange> gamepadChanged;
    Event<> beforeRead;
    double age = 0; // how many seconds old the current reports are
};

State& Get() {
    static State state;
    return state;
}

double ReportTime() { return Time::Unscaled() - Get().age; }

engine::Gamepad* Find(int id) {
    for (auto& pad : Get().pads) {
        if (pad->id == id) return pad.get();
    }
    return nullptr;
}

bool IsUsed(const GamepadState& state) {
    return state.buttons != 0 || Length(state.leftStick) > NoticeableTilt ||
           Length(state.rightStick) > NoticeableTilt || state.leftTrigger > NoticeableTilt ||
           state.rightTrigger > NoticeableTilt;
}

bool TriggerHeld(float value, const ButtonState& before) {
    return value >= (before.Held() ? TriggerUp : TriggerDown);
}

/// Returns how many whole notches the wheel has turned. Each counts a little early, because some wheels stop
/// just before its end. After a pause the count starts anew, because touchpads and smooth wheels may have
/// stopped anywhere.
int Notches(State& state, float more, double now) {
    constexpr float Early = 0.4f;
    constexpr double Rest = 0.5; // seconds without turning that count as a pause
    if (more == 0) return 0;
    if (now > state.turnedAt + Rest) state.turned = 0;
    state.turnedAt = now;
    state.turned += more;
    int notches = int(state.turned + std::copysign(Early, state.turned));
    state.turned -= float(notches);
    return notches;
}

void ReadTouches(State& state, double now) {
    auto& touches = state.touchscreen.touches;
    touches.clear();
    std::erase_if(state.fingers, [](Finger& finger) {
        return finger.finger == Lifted && !finger.touch.contact.Held() && finger.touch.contact.Released();
    });
    for (Finger& finger : state.fingers) {
        FingerTouch& touch = finger.touch;
        touch.contact.Refresh(now);
        touch.movement = finger.position - touch.position;
        touch.position = finger.position;
        touches.push_back(touch);
    }

    FingerTouch& primary = state.touchscreen.primary;
    auto same = std::find_if(touches.begin(), touches.end(),
                             [&](FingerTouch& touch) { return touch.id == primary.id; });
    if (same == touches.end()) {
        primary.contact = {};
        primary.movement = Vec2(0);
        same = std::find_if(touches.begin(), touches.end(),
                            [](FingerTouch& touch) { return touch.contact.Pressed(); });
    }
    if (same != touches.end()) primary = *same;
}

} // namespace

bool Keyboard::AnyPressed() const {
    return std::any_of(keys.begin(), keys.end(), [](const ButtonState& key) { return key.Pressed(); });
}

const engine::Keyboard& Input::Keyboard() { return Get().keyboard; }
const engine::Mouse& Input::Mouse() { return Get().mouse; }
const engine::Gamepad* Input::Gamepad() { return Get().pad; }
const engine::Touchscreen* Input::Touchscreen() {
    return Get().hasTouchscreen ? &Get().touchscreen : nullptr;
}
Event<char32_t>& Input::Typed() { return Get().typed; }
std::string& Input::Composed() { return Get().composed; }
void Input::SetTypingCode(bool on) { Get().typingCode = on; }
bool Input::TypingCode() { return Get().typingCode; }
Event<const engine::Gamepad&, DeviceChange>& Input::GamepadChanged() { return Get().gamepadChanged; }
Event<>& Input::BeforeRead() { return Get().beforeRead; }

void Input::SetAge(double seconds) { Get().age = seconds; }

void Input::SetKey(Key key, bool down) {
    if (key != Key::None && key < Key::Count) Get().keyboard.keys[size_t(key)].Set(down, ReportTime());
}

void Input::SetMouseButton(MouseButton button, bool down) {
    auto& mouse = Get().mouse;
    (button == MouseButton::Left    ? mouse.left
     : button == MouseButton::Right ? mouse.right
                                    : mouse.middle)
        .Set(down, ReportTime());
}

void Input::MoveMouse(Vec2 position, Vec2 movement) {
    Get().mousePosition = position;
    Get().mouseWay.push_back(position);
    Get().mouseMovement += movement;
}

void Input::Scroll(Vec2 notches) { Get().scroll += notches; }

void Input::TypeCharacter(char32_t character) { Get().characters.push_back(character); }

void Input::TypeText(std::string_view utf8) {
    while (!utf8.empty()) TypeCharacter(TakeCharacter(utf8));
}

void Input::SetTouch(int64_t finger, bool down, Vec2 position) {
    State& state = Get();
    state.hasTouchscreen = true;
    auto found = std::find_if(state.fingers.begin(), state.fingers.end(),
                              [&](Finger& known) { return known.finger == finger; });
    if (found == state.fingers.end()) {
        if (!down) return;
        FingerTouch touch;
        touch.id = ++state.lastTouch;
        touch.start = touch.position = position;
        found = state.fingers.insert(found, {finger, position, touch});
    }
    found->position = position;
    found->touch.contact.Set(down, ReportTime());
    if (!down) found->finger = Lifted;
}

void Input::AddTouchscreen() { Get().hasTouchscreen = true; }

int Input::AddGamepad(std::string name, std::string layout) {
    State& state = Get();
    auto pad = std::make_unique<engine::Gamepad>();
    pad->id = ++state.lastPad;
    pad->name = std::move(name);
    pad->layout = std::move(layout);
    if (!state.pad) state.pad = pad.get();
    state.pads.push_back(std::move(pad));
    int id = state.lastPad;
    state.gamepadChanged(*Find(id), DeviceChange::Added);
    return id;
}

void Input::SetGamepad(int id, const GamepadState& reported) {
    engine::Gamepad* pad = Find(id);
    if (!pad) return;
    pad->leftStick = reported.leftStick;
    pad->rightStick = reported.rightStick;
    pad->leftTrigger = reported.leftTrigger;
    pad->rightTrigger = reported.rightTrigger;
    for (int i = 0; i < int(PadButton::Count); i++) {
        ButtonState& button = pad->buttons[i];
        if (i == int(PadButton::LeftTrigger))
            button.Set(TriggerHeld(reported.leftTrigger, button), ReportTime());
        else if (i == int(PadButton::RightTrigger))
            button.Set(TriggerHeld(reported.rightTrigger, button), ReportTime());
        else
            button.Set(reported.buttons >> i & 1, ReportTime());
    }
    if (IsUsed(reported)) Get().pad = pad;
}

void Input::MakeCurrent(int id) {
    if (engine::Gamepad* pad = Find(id)) Get().pad = pad;
}

void Input::RemoveGamepad(int id) {
    State& state = Get();
    engine::Gamepad* pad = Find(id);
    if (!pad) return;
    state.gamepadChanged(*pad, DeviceChange::Removed);
    std::erase_if(state.pads, [&](auto& known) { return known->id == id; });
    if (state.pad == pad) state.pad = state.pads.empty() ? nullptr : state.pads.back().get();
}

void Input::ReleaseAll() {
    State& state = Get();
    for (ButtonState& key : state.keyboard.keys) key.Set(false, ReportTime());
    for (MouseButton button : {MouseButton::Left, MouseButton::Right, MouseButton::Middle})
        SetMouseButton(button, false);
    for (auto& pad : state.pads) SetGamepad(pad->id, {});
    for (Finger& finger : state.fingers) {
        finger.touch.contact.Set(false, ReportTime());
        finger.finger = Lifted;
    }
}

void Input::Start() { Frame::Hook(FrameStep::Input, Read); }

void Input::Read() {
    State& state = Get();
    state.age = 0;
    state.beforeRead();
    double now = Time::Unscaled();

    for (ButtonState& key : state.keyboard.keys) key.Refresh(now);
    for (ButtonState* button : {&state.mouse.left, &state.mouse.right, &state.mouse.middle})
        button->Refresh(now);
    state.mouse.position = state.mousePosition;
    state.mouse.way.clear();
    state.mouse.way.swap(state.mouseWay);
    state.mouse.movement = std::exchange(state.mouseMovement, Vec2(0));
    state.mouse.scroll = std::exchange(state.scroll, Vec2(0));
    state.mouse.notches = Notches(state, state.mouse.scroll.y, now);
    for (auto& pad : state.pads) {
        for (ButtonState& button : pad->buttons) button.Refresh(now);
    }
    ReadTouches(state, now);

    for (char32_t character : std::exchange(state.characters, {})) state.typed(character);
}

void Input::Reset() {
    Get() = {};
    Cursor::Set({});
}

} // namespace engine
