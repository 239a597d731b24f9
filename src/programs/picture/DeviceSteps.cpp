// Steps for keys, mouse, touch screen and gamepad, as a player uses them.
#include "programs/picture/Script.h"
#include "programs/picture/Steps.h"

#include <algorithm>
#include <array>

namespace {

PadButton PadButtonNamed(const std::string& name) {
    constexpr std::array<const char*, size_t(PadButton::Count)> Names = {
        "A",    "B",    "X",  "Y",  "LB", "RB",   "LT",   "RT",
        "Menu", "View", "LS", "RS", "Up", "Down", "Left", "Right"};
    auto found = std::ranges::find(Names, name);
    if (found == Names.end()) throw std::runtime_error("A gamepad has no button " + name + ".");
    return PadButton(found - Names.begin());
}

Key KeyNamed(const std::string& name) {
    static const std::map<std::string, Key> names = {
        {"Escape", Key::Escape}, {"Enter", Key::Enter},         {"Space", Key::Space},
        {"Tab", Key::Tab},       {"Backspace", Key::Backspace}, {"Delete", Key::Delete},
        {"Left", Key::Left},     {"Right", Key::Right},         {"Up", Key::Up},
        {"Down", Key::Down},     {"Shift", Key::LeftShift},     {"Ctrl", Key::LeftCtrl},
        {"F5", Key::F5}};
    if (name.size() == 1 && name[0] >= 'A' && name[0] <= 'Z') return Key(int(Key::A) + name[0] - 'A');
    if (name.size() == 1 && name[0] >= '0' && name[0] <= '9') return Key(int(Key::Digit0) + name[0] - '0');
    auto found = names.find(name);
    if (found == names.end()) throw std::runtime_error("There is no key " + name + ".");
    return found->second;
}

void Hold(const std::string& name, bool down) {
    static const std::map<std::string, MouseButton> buttons = {{"Mouse", MouseButton::Left},
                                                               {"MouseRight", MouseButton::Right},
                                                               {"MouseMiddle", MouseButton::Middle}};
    if (auto button = buttons.find(name); button != buttons.end())
        Input::SetMouseButton(button->second, down);
    else
        Input::SetKey(KeyNamed(name), down);
}

void TouchDown(Script& script) {
    int finger = int(script.Number());
    script.fingers[finger] = Vec2{script.Number(), script.Number()};
    Input::SetTouch(finger, true, script.fingers[finger]);
    script.Frames(1);
}

void TouchUp(Script& script) {
    int finger = int(script.Number());
    Input::SetTouch(finger, false, script.fingers[finger]);
    script.Frames(1);
}

void MovePad(Script& script, const GamepadState& state) {
    if (!script.pad) script.pad = Input::AddGamepad("Pad");
    Input::SetGamepad(*script.pad, state);
    script.Frames(1);
}

void Add(GamepadState& state, PadButton button) {
    state.Press(button);
    if (button == PadButton::LeftTrigger) state.leftTrigger = 1;
    if (button == PadButton::RightTrigger) state.rightTrigger = 1;
}

void PressPad(Script& script) {
    GamepadState state = script.padHeld;
    Add(state, PadButtonNamed(script.Next()));
    MovePad(script, state);
    MovePad(script, script.padHeld);
}

void HoldPad(Script& script) {
    std::string name = script.Next();
    script.padHeld = {.leftStick = script.padHeld.leftStick, .rightStick = script.padHeld.rightStick};
    if (name != "none") Add(script.padHeld, PadButtonNamed(name));
    MovePad(script, script.padHeld);
}

void HoldSticks(Script& script) {
    script.padHeld.leftStick.x = script.Number();
    script.padHeld.leftStick.y = script.Number();
    script.padHeld.rightStick.x = script.Number();
    script.padHeld.rightStick.y = script.Number();
    MovePad(script, script.padHeld);
}

} // namespace

std::vector<Step> DeviceSteps() {
    return {
        {"hold KEY",
         "keys: A to Z, 0 to 9, Escape Enter Space Tab Backspace Delete Left Right Up Down Shift Ctrl F5; or "
         "Mouse (its left button), MouseRight, MouseMiddle",
         [](Script& script) { Hold(script.Next(), true); }},
        {"release KEY", "", [](Script& script) { Hold(script.Next(), false); }},
        {"press KEY", "for one frame",
         [](Script& script) {
             Input::Tap(KeyNamed(script.Next()));
             script.Frames(1);
         }},
        {"type TEXT", "",
         [](Script& script) {
             Input::TypeText(script.Next());
             script.Frames(1);
         }},
        {"mouse X Y", "in pixels from the lower left corner",
         [](Script& script) {
             Input::MoveMouse(Vec2{script.Number(), script.Number()}, Vec2(0));
             script.Frames(1);
         }},
        {"turn X Y", "moves the mouse by X Y, wherever it is",
         [](Script& script) {
             Input::MoveMouse(Input::Mouse().position, Vec2{script.Number(), script.Number()});
             script.Frames(1);
         }},
        {"wheel N", "turns it by N notches",
         [](Script& script) {
             Input::Scroll(Vec2{0, script.Number()});
             script.Frames(1);
         }},
        {"click", "",
         [](Script& script) {
             Input::Click();
             script.Frames(1);
         }},
        {"finger N X Y", "a finger touches the screen, or moves there, in pixels from the lower left corner",
         TouchDown},
        {"lift N", "lifts that finger", TouchUp},
        {"pad BUTTON",
         "presses a gamepad's button for one frame: A B X Y LB RB LT RT Menu View LS RS Up Down Left Right",
         PressPad},
        {"padhold BUTTON", "holds one of them, until the next such step; none: releases it", HoldPad},
        {"sticks X Y X Y", "holds its sticks, the left one first, each from -1 to 1", HoldSticks},
    };
}
