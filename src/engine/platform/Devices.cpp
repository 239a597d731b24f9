#include "engine/platform/Devices.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/platform/EventAge.h"
#include "engine/platform/SoundDevice.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"

#include <SDL.h>
#include <algorithm>
#include <cstdlib>
#include <glm/common.hpp>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {
namespace {

// The tilts, from 0 to 1, that count as none and as full: sticks never rest exactly in the middle, and worn
// ones don't reach their end.
constexpr float StickRest = 0.125f, StickEnd = 0.925f;
// In the mobile edition, the mouse stands for a finger with this number.
constexpr int64_t MouseFinger = -1;

// Where the pointer can't be locked, the view keeps turning while the pointer is near an edge of the window.
// `EdgeBegins` is the share of the way from the window's middle to its edge at which this begins. The share
// beyond it, times `EdgeTurn`, is the speed in mouse counts per second.
constexpr float EdgeBegins = 0.8f, EdgeTurn = 5000;
// At an edge, the view turns for at most this many seconds per frame, so that it doesn't jump after a hitch.
constexpr float LongestFrame = 0.1f;

struct Pad {
    SDL_GameController* controller;
    SDL_JoystickID system; // SDL's number for the pad
    int id;                // the pad's number in `Input`
    GamepadState state;
};

struct State {
    std::vector<Pad> pads;
    CursorMode cursor;
    SDL_Keysym key; // the key pressed last, until its text has arrived
};

State& Get() {
    static State state;
    return state;
}

Key KeyOf(const SDL_Keysym& pressed) {
    SDL_Scancode code = pressed.scancode;
    auto within = [&](SDL_Scancode first, SDL_Scancode last, Key key) {
        return code >= first && code <= last ? Key(int(key) + code - first) : Key::None;
    };
    for (Key key :
         {within(SDL_SCANCODE_A, SDL_SCANCODE_Z, Key::A), within(SDL_SCANCODE_1, SDL_SCANCODE_9, Key::Digit1),
          within(SDL_SCANCODE_F1, SDL_SCANCODE_F12, Key::F1),
          within(SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_9, Key::Keypad1)}) {
        if (key != Key::None) return key;
    }
    switch (code) {
    case SDL_SCANCODE_0:
        return Key::Digit0;
    case SDL_SCANCODE_ESCAPE:
        return Key::Escape;
    case SDL_SCANCODE_RETURN:
        return Key::Enter;
    case SDL_SCANCODE_SPACE:
        return Key::Space;
    case SDL_SCANCODE_TAB:
        return Key::Tab;
    case SDL_SCANCODE_BACKSPACE:
        return Key::Backspace;
    case SDL_SCANCODE_DELETE:
        return Key::Delete;
    case SDL_SCANCODE_INSERT:
        return Key::Insert;
    case SDL_SCANCODE_HOME:
        return Key::Home;
    case SDL_SCANCODE_END:
        return Key::End;
    case SDL_SCANCODE_PAGEUP:
        return Key::PageUp;
    case SDL_SCANCODE_PAGEDOWN:
        return Key::PageDown;
    case SDL_SCANCODE_LEFT:
        return Key::Left;
    case SDL_SCANCODE_RIGHT:
        return Key::Right;
    case SDL_SCANCODE_UP:
        return Key::Up;
    case SDL_SCANCODE_DOWN:
        return Key::Down;
    case SDL_SCANCODE_LSHIFT:
        return Key::LeftShift;
    case SDL_SCANCODE_RSHIFT:
        return Key::RightShift;
    case SDL_SCANCODE_LCTRL:
        return Key::LeftCtrl;
    case SDL_SCANCODE_RCTRL:
        return Key::RightCtrl;
    case SDL_SCANCODE_LALT:
        return Key::LeftAlt;
    case SDL_SCANCODE_RALT:
        return Key::RightAlt;
    case SDL_SCANCODE_MINUS:
        return Key::Minus;
    case SDL_SCANCODE_EQUALS:
        return Key::Equals;
    case SDL_SCANCODE_COMMA:
        return Key::Comma;
    case SDL_SCANCODE_PERIOD:
        return Key::Period;
    case SDL_SCANCODE_SLASH:
        return Key::Slash;
    case SDL_SCANCODE_BACKSLASH:
        return Key::Backslash;
    case SDL_SCANCODE_SEMICOLON: // French keyboards have their M here
        return pressed.sym == SDLK_m ? Key::M : Key::Semicolon;
    case SDL_SCANCODE_APOSTROPHE:
        return Key::Quote;
    case SDL_SCANCODE_GRAVE:
        return Key::Backquote;
    case SDL_SCANCODE_LEFTBRACKET:
        return Key::LeftBracket;
    case SDL_SCANCODE_RIGHTBRACKET:
        return Key::RightBracket;
    case SDL_SCANCODE_KP_0:
        return Key::Keypad0;
    case SDL_SCANCODE_KP_ENTER:
        return Key::KeypadEnter;
    case SDL_SCANCODE_KP_PLUS:
        return Key::KeypadPlus;
    case SDL_SCANCODE_KP_MINUS:
        return Key::KeypadMinus;
    case SDL_SCANCODE_KP_MULTIPLY:
        return Key::KeypadMultiply;
    case SDL_SCANCODE_KP_DIVIDE:
        return Key::KeypadDivide;
    case SDL_SCANCODE_KP_PERIOD:
        return Key::KeypadPeriod;
    default:
        return Key::Other;
    }
}

/// Whether the key may end a typed line. If so, it may still be held from that.
bool EndsLine(Key key) { return key == Key::Enter || key == Key::KeypadEnter || key == Key::Escape; }

PadButton ButtonOf(int button) {
    switch (button) {
    case SDL_CONTROLLER_BUTTON_A:
        return PadButton::South;
    case SDL_CONTROLLER_BUTTON_B:
        return PadButton::East;
    case SDL_CONTROLLER_BUTTON_X:
        return PadButton::West;
    case SDL_CONTROLLER_BUTTON_Y:
        return PadButton::North;
    case SDL_CONTROLLER_BUTTON_LEFTSHOULDER:
        return PadButton::LeftShoulder;
    case SDL_CONTROLLER_BUTTON_RIGHTSHOULDER:
        return PadButton::RightShoulder;
    case SDL_CONTROLLER_BUTTON_START:
        return PadButton::Start;
    case SDL_CONTROLLER_BUTTON_BACK:
        return PadButton::Select;
    case SDL_CONTROLLER_BUTTON_LEFTSTICK:
        return PadButton::LeftStick;
    case SDL_CONTROLLER_BUTTON_RIGHTSTICK:
        return PadButton::RightStick;
    case SDL_CONTROLLER_BUTTON_DPAD_UP:
        return PadButton::Up;
    case SDL_CONTROLLER_BUTTON_DPAD_DOWN:
        return PadButton::Down;
    case SDL_CONTROLLER_BUTTON_DPAD_LEFT:
        return PadButton::Left;
    case SDL_CONTROLLER_BUTTON_DPAD_RIGHT:
        return PadButton::Right;
    default:
        return PadButton::Count;
    }
}

const char* LayoutOf(SDL_GameControllerType type) {
    switch (type) {
    case SDL_CONTROLLER_TYPE_PS5:
        return "DualSense";
    case SDL_CONTROLLER_TYPE_PS3:
    case SDL_CONTROLLER_TYPE_PS4:
        return "DualShock";
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_PRO:
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_LEFT:
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_RIGHT:
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_JOYCON_PAIR:
        return "Switch";
    default:
        return "Xbox";
    }
}

Vec2 Stick(SDL_GameController* controller, SDL_GameControllerAxis x, SDL_GameControllerAxis y) {
    Vec2 tilt(SDL_GameControllerGetAxis(controller, x) / 32767.f,
              -SDL_GameControllerGetAxis(controller, y) / 32767.f);
    return Normalize(tilt) * std::clamp((Length(tilt) - StickRest) / (StickEnd - StickRest), 0.f, 1.f);
}

Pad* Find(SDL_JoystickID system) {
    for (Pad& pad : Get().pads) {
        if (pad.system == system) return &pad;
    }
    return nullptr;
}

/// Returns how SDL's mappings name the triggers of a pad that has its right stick on the third and fourth
/// axis. They are the next two axes, the right trigger first, or buttons between the shoulders and the view
/// button. Many pads report both.
std::string TriggersOf(SDL_GameController* controller) {
    SDL_Joystick* joystick = SDL_GameControllerGetJoystick(controller);
    auto restsAtEnd = [&](int axis) {
        Sint16 rest = 0;
        return SDL_JoystickGetAxisInitialState(joystick, axis, &rest) && rest < SDL_JOYSTICK_AXIS_MIN / 2;
    };
    auto button = [&](SDL_GameControllerButton which) {
        return SDL_GameControllerGetBindForButton(controller, which).value.button;
    };
    std::string triggers;
    if (restsAtEnd(4) && restsAtEnd(5)) triggers = ",lefttrigger:a5,righttrigger:a4";
    int shoulder = button(SDL_CONTROLLER_BUTTON_RIGHTSHOULDER);
    if (button(SDL_CONTROLLER_BUTTON_BACK) == shoulder + 3)
        triggers += Format(",lefttrigger:b{},righttrigger:b{}", shoulder + 1, shoulder + 2);
    return triggers;
}

/// SDL doesn't know every pad. It takes the third and fourth axis of an unknown one for triggers, though on
/// many they are the right stick: resting in the middle, both triggers would seem held. This makes them the
/// stick, and nothing else, as soon as the pad has reported where they rest.
void MendMapping(Pad& pad) {
    constexpr std::string_view Guess = ",lefttrigger:a2,righttrigger:a3,";
    auto triggerIsAxis = [&] {
        auto trigger = SDL_GameControllerGetBindForAxis(pad.controller, SDL_CONTROLLER_AXIS_TRIGGERRIGHT);
        return trigger.bindType == SDL_CONTROLLER_BINDTYPE_AXIS && trigger.value.axis == 3;
    };
    if (!triggerIsAxis()) return;
    SDL_Joystick* joystick = SDL_GameControllerGetJoystick(pad.controller);
    Sint16 rest = SDL_JOYSTICK_AXIS_MIN;
    SDL_JoystickGetAxisInitialState(joystick, 2, &rest);
    if (std::abs(rest) > SDL_JOYSTICK_AXIS_MAX / 4) return;
    // Not while the left stick is at its end: the pad is opened again below, and SDL would then miss the
    // stick's way back.
    for (int axis : {0, 1}) {
        if (std::abs(SDL_JoystickGetAxis(joystick, axis)) >= SDL_JOYSTICK_AXIS_MAX) return;
    }

    char* text = SDL_GameControllerMapping(pad.controller);
    std::string mapping = text ? text : "";
    SDL_free(text);
    size_t at = mapping.find(Guess);
    if (at == mapping.npos) return;
    // Newer versions of SDL take both axes for the stick as well. Naming it twice does no harm.
    mapping.replace(at, Guess.size(), ",rightx:a2,righty:a3,");
    mapping += TriggersOf(pad.controller);
    SDL_GameControllerAddMapping(mapping.c_str());
    if (triggerIsAxis()) return; // the player has mapped this pad
    // SDL now believes that both axes are where triggers rest, on each such pad. Only opening the pads again
    // tells where they are.
    for (int i = 0; i < SDL_NumJoysticks(); i++) {
        Pad* open = Find(SDL_JoystickGetDeviceInstanceID(i));
        if (!open) continue;
        SDL_GameControllerClose(open->controller);
        open->controller = SDL_GameControllerOpen(i);
    }
}

void AddPad(int index) {
    SDL_GameController* controller = SDL_GameControllerOpen(index);
    if (!controller) {
        LogWarning("A gamepad can't be used: {}", SDL_GetError());
        return;
    }
    SDL_JoystickID system = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(controller));
    if (Find(system)) return SDL_GameControllerClose(controller); // SDL wants one closing for each opening
    const char* name = SDL_GameControllerName(controller);
    int id = Input::AddGamepad(name ? name : "Gamepad", LayoutOf(SDL_GameControllerGetType(controller)));
    Get().pads.push_back({controller, system, id, {}});
}

void RemovePad(SDL_JoystickID system) {
    Pad* pad = Find(system);
    if (!pad) return;
    Pad gone = *pad;
    Get().pads.erase(Get().pads.begin() + (pad - Get().pads.data()));
    Input::RemoveGamepad(gone.id);
    SDL_GameControllerClose(gone.controller);
}

void MoveAxes(Pad& pad) {
    auto trigger = [&](SDL_GameControllerAxis axis) {
        return std::max(0.f, SDL_GameControllerGetAxis(pad.controller, axis) / 32767.f);
    };
    pad.state.leftStick = Stick(pad.controller, SDL_CONTROLLER_AXIS_LEFTX, SDL_CONTROLLER_AXIS_LEFTY);
    pad.state.rightStick = Stick(pad.controller, SDL_CONTROLLER_AXIS_RIGHTX, SDL_CONTROLLER_AXIS_RIGHTY);
    pad.state.leftTrigger = trigger(SDL_CONTROLLER_AXIS_TRIGGERLEFT);
    pad.state.rightTrigger = trigger(SDL_CONTROLLER_AXIS_TRIGGERRIGHT);
    Input::SetGamepad(pad.id, pad.state);
}

/// The character that a key types while `Input::TypingCode()` is true: the letter or digit printed on it or,
/// in other alphabets, on an English keyboard. Backspace gives U+0008, keys such as Enter give 0.
char32_t CodeCharacter(const SDL_Keysym& key) {
    std::string_view english = SDL_GetScancodeName(key.scancode); // "A", "7", "Keypad 7", "Keypad Enter"
    if (key.sym == SDLK_BACKSPACE || (key.sym >= 'a' && key.sym <= 'z')) return char32_t(key.sym);
    if (key.sym == U'ı') return U'i'; // the Turkish key that is labelled I
    if (english.starts_with("Keypad ")) english.remove_prefix(7);
    if (english.size() != 1) return 0;
    if (english[0] <= '9') return char32_t(english[0]); // also on French keyboards, where digits need Shift
    SDL_Scancode printed = SDL_GetScancodeFromKey(SDL_tolower(english[0]));
    // Nothing if the letter is on another key, as M is on French keyboards.
    return printed && printed != key.scancode ? 0 : char32_t(english[0]);
}

void TypeCode() {
    if (char32_t character = CodeCharacter(Get().key)) Input::TypeCharacter(character);
}

/// Whether the system's language needs an input method, which would turn a code's letters into words or, in
/// Vietnamese, add accents to them. If so, codes are read key by key. Otherwise the typed text counts if it
/// is a plain letter or digit, because on X11, SDL doesn't notice when the player switches layouts, and then
/// only the text is right.
bool KeysMakeWords() {
    std::string_view language = std::string_view(Application::Facts().systemLanguage).substr(0, 2);
    return language == "zh" || language == "ja" || language == "ko" || language == "vi";
}

// Converts a position from the window's own units, with y down, to pixels, with y up.
Vec2 ToPixels(float x, float y) {
    int width = 1, height = 1;
    SDL_GetWindowSize(Window::Handle(), &width, &height);
    Vec2 size(Window::Size());
    return {x / float(width) * size.x, size.y - y / float(height) * size.y};
}

void Take(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT:
        Application::Quit();
        break;
    case SDL_APP_DIDENTERBACKGROUND:
        Application::Paused()(true);
        break;
    case SDL_APP_WILLENTERFOREGROUND:
        Application::Paused()(false);
        break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) Application::SetFocused(true);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
            Input::ReleaseAll(); // the keys' releases will go to another window
            Application::SetFocused(false);
        }
        break;

    case SDL_KEYDOWN:
        // Repeated presses change nothing, but the first press after an input method was used may count as
        // one: see `FollowTyping`.
        if (Key key = KeyOf(event.key.keysym); !event.key.repeat || !EndsLine(key)) Input::SetKey(key, true);
        Get().key = event.key.keysym;
        if (Input::TypingCode() && !SDL_IsTextInputActive()) {
            TypeCode();
        } else if (event.key.keysym.scancode == SDL_SCANCODE_BACKSPACE && SDL_IsTextInputActive()) {
            Input::TypeCharacter(U'\b');
            Get().key = {}; // the next text may come from an input method, without a key
        }
        break;
    case SDL_KEYUP:
        Input::SetKey(KeyOf(event.key.keysym), false);
        break;
    case SDL_TEXTINPUT:
        if (Input::TypingCode() && !SDL_isalnum(uint8_t(*event.text.text)))
            TypeCode();
        else
            Input::TypeText(event.text.text);
        Get().key = {};
        break;
    case SDL_TEXTEDITING:
        Input::Composed() = event.edit.text;
        break;
    case SDL_TEXTEDITING_EXT: // sent instead if the text is long
        Input::Composed() = event.editExt.text;
        SDL_free(event.editExt.text);
        break;

    case SDL_MOUSEMOTION: {
        bool locked = SDL_GetRelativeMouseMode();
        if (Get().cursor.lock == CursorLock::Locked && !Application::Focused())
            break; // the pointer is only crossing this window
        Vec2 position =
            locked ? Input::Mouse().position : ToPixels(float(event.motion.x), float(event.motion.y));
        if (Application::Mobile()) {
            if (event.motion.state & SDL_BUTTON_LMASK) Input::SetTouch(MouseFinger, true, position);
        } else {
            Input::MoveMouse(position, {float(event.motion.xrel), float(-event.motion.yrel)});
        }
        break;
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        bool down = event.type == SDL_MOUSEBUTTONDOWN;
        if (Application::Mobile()) {
            Vec2 place = ToPixels(float(event.button.x), float(event.button.y));
            if (event.button.button == SDL_BUTTON_LEFT) Input::SetTouch(MouseFinger, down, place);
            break;
        }
        if (event.button.button == SDL_BUTTON_LEFT) Input::SetMouseButton(MouseButton::Left, down);
        if (event.button.button == SDL_BUTTON_RIGHT) Input::SetMouseButton(MouseButton::Right, down);
        if (event.button.button == SDL_BUTTON_MIDDLE) Input::SetMouseButton(MouseButton::Middle, down);
        break;
    }
    case SDL_MOUSEWHEEL:
        Input::Scroll({event.wheel.preciseX, event.wheel.preciseY});
        break;

    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
        Vec2 size(Window::Size());
        Input::SetTouch(event.tfinger.fingerId, event.type != SDL_FINGERUP,
                        {event.tfinger.x * size.x, (1 - event.tfinger.y) * size.y});
        break;
    }

    case SDL_CONTROLLERDEVICEADDED:
        AddPad(event.cdevice.which);
        break;
    case SDL_CONTROLLERDEVICEREMOVED:
        RemovePad(event.cdevice.which);
        break;
    case SDL_CONTROLLERAXISMOTION:
        if (Pad* pad = Find(event.caxis.which)) {
            MendMapping(*pad);
            MoveAxes(*pad);
        }
        break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        if (Pad* pad = Find(event.cbutton.which)) {
            PadButton button = ButtonOf(event.cbutton.button);
            if (button == PadButton::Count) break;
            uint32_t bit = 1u << int(button);
            pad->state.buttons =
                event.type == SDL_CONTROLLERBUTTONDOWN ? pad->state.buttons | bit : pad->state.buttons & ~bit;
            Input::SetGamepad(pad->id, pad->state);
        }
        break;

    case SDL_AUDIODEVICEADDED:
        if (!event.adevice.iscapture) SoundDevice::Appeared();
        break;
    case SDL_AUDIODEVICEREMOVED:
        if (!event.adevice.iscapture) SoundDevice::Disappeared(event.adevice.which);
        break;
    }
}

/// Whether the pointer can't be locked. In WSL, in virtual machines and over remote desktops, the system may
/// only report the pointer's position, and locking it would then make the view spin or stand still. Only WSL
/// is detected; elsewhere, the player starts the game with `--free-mouse`.
bool PointerIsFree() {
    static const bool free = Application::HasArgument("--free-mouse") || std::getenv("WSL_DISTRO_NAME");
    return free;
}

/// A pointer that isn't locked stops at the edge of the screen. So the view keeps turning while the pointer
/// is near an edge of the window.
void TurnAtEdges() {
    // Set once the pointer has been away from the edges: a click on RESUME may leave it near one.
    static bool armed = false;
    if (Get().cursor.lock != CursorLock::Locked || !Application::Focused()) {
        armed = false;
        return;
    }
    if (!SDL_GetMouseFocus()) return;
    int x, y;
    SDL_GetMouseState(&x, &y);
    Vec2 position = ToPixels(float(x), float(y));
    // From −1 to 1 across the window, even if the pointer is outside.
    Vec2 way = glm::clamp(position / Vec2(Window::Size()) * 2.f - 1.f, -1.f, 1.f);
    way -= glm::clamp(way, -EdgeBegins, EdgeBegins);
    if (way == Vec2(0)) armed = true;
    float seconds = std::min(Time::UnscaledDelta(), LongestFrame);
    if (armed) Input::MoveMouse(position, way * (EdgeTurn * seconds));
}

// Shows a freed cursor in the middle, where screens open, and not where it was locked long ago. The system
// reports this as a mouse movement, which is dropped, since the player didn't make it.
void PutCursorInTheMiddle() {
    int width, height;
    SDL_GetWindowSize(Window::Handle(), &width, &height);
    SDL_WarpMouseInWindow(Window::Handle(), width / 2, height / 2);
    SDL_PumpEvents();
    SDL_FlushEvent(SDL_MOUSEMOTION);
    Input::MoveMouse(Vec2(Window::Size()) / 2.f, Vec2(0));
}

void FollowCursor() {
    if (Application::Mobile()) return; // the mouse stands for a finger
    CursorMode wanted = Cursor::Mode();
    CursorMode& shown = Get().cursor;
    if (wanted == shown) return;
    bool lock = wanted.lock == CursorLock::Locked;
    if (lock != (shown.lock == CursorLock::Locked) && !PointerIsFree()) {
        SDL_SetRelativeMouseMode(lock ? SDL_TRUE : SDL_FALSE);
        if (!lock) PutCursorInTheMiddle();
    }
    SDL_SetWindowMouseGrab(Window::Handle(), wanted.lock == CursorLock::Confined ? SDL_TRUE : SDL_FALSE);
    SDL_ShowCursor(wanted.visible ? SDL_ENABLE : SDL_DISABLE);
    shown = wanted;
}

void FollowTyping() {
    static bool composed = false; // whether an input method has been used since typing began
    composed = composed || !Input::Composed().empty();
    bool wanted = !Input::Typed().Empty() && !(Input::TypingCode() && KeysMakeWords());
    if (wanted == bool(SDL_IsTextInputActive())) return;
    Input::Composed().clear();
    if (wanted) return SDL_StartTextInput();
    SDL_StopTextInput();
    // Some input methods keep it to themselves that a key was released while they put a word together. SDL
    // still takes it for held then, and its next press for a repeated one.
    if (std::exchange(composed, false)) Input::ReleaseAll();
}

} // namespace

void Devices::Start() {
    SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0"); // buttons are identified by position
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // touches mustn't count as mouse events, or vice versa
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // Otherwise, long texts from input methods arrive in parts, or are cut off.
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
        LogWarning("Gamepads can't be used: {}", SDL_GetError());
    if (SDL_GetNumTouchDevices() > 0) Input::AddTouchscreen();
    EventAge::Start();
    Get().cursor = {};
    Frame::Hook(FrameStep::Events, Pump);
}

void Devices::Stop() {
    while (!Get().pads.empty()) RemovePad(Get().pads.back().system);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void Devices::Pump() {
    if (!Window::IsOpen()) return;
    FollowCursor();
    FollowTyping();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        Input::SetAge(EventAge::Of(event));
        Take(event);
    }
    if (PointerIsFree()) TurnAtEdges();
    SoundDevice::Follow();
}

} // namespace engine
