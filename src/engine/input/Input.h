#pragma once
#include "engine/core/Event.h"
#include "engine/input/Cursor.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"

#include <string_view>

namespace engine {

enum class MouseButton { Left, Right, Middle };
enum class DeviceChange { Added, Removed };

/// The state of all input devices. It is updated once a frame, so that all code sees the same state during a
/// frame. Devices, on-screen controls and tests all report through the same functions. Main thread only.
class Input {
public:
    static const engine::Keyboard& Keyboard();
    static const engine::Mouse& Mouse();
    /// The current pad: normally the one that was used last. Null if there is none.
    static const engine::Gamepad* Gamepad();
    /// Null until a touch screen has been found or touched.
    static const engine::Touchscreen* Touchscreen();

    /// Raised for each typed character, again and again while a key is held. Backspace arrives as U+0008,
    /// other control characters never do. The system's text input is on only while this event has a handler.
    static Event<char32_t>& Typed();
    /// Text that an input method is still putting together.
    static std::string& Composed();
    /// Switch this on while the player types a code. Each key then types its Latin letter or digit, whatever
    /// the keyboard's alphabet. On Chinese, Japanese, Korean and Vietnamese systems, the input method is off
    /// meanwhile.
    static void SetTypingCode(bool on);
    static bool TypingCode();

    /// Raised when a pad was added or is removed. A removed one exists until all handlers have returned.
    static Event<const engine::Gamepad&, DeviceChange>& GamepadChanged();
    /// Raised right before devices are read: the last moment to report for this frame.
    static Event<>& BeforeRead();

    // Reports from devices. Presses and movements count from the next `Read` on; only a pad's sticks and the
    // values of its triggers change at once.
    /// Says that the following reports are this many seconds old, as when a long frame has delayed them.
    static void SetAge(double seconds);
    static void SetKey(Key key, bool down);
    static void SetMouseButton(MouseButton button, bool down);
    static void MoveMouse(Vec2 position, Vec2 movement);
    static void Scroll(Vec2 notches);
    static void TypeCharacter(char32_t character);
    static void TypeText(std::string_view utf8);
    /// `finger` is the device's own number, which another finger may get once this one is lifted.
    static void SetTouch(int64_t finger, bool down, Vec2 position);
    static int AddGamepad(std::string name, std::string layout = "Virtual");
    static void SetGamepad(int id, const GamepadState& state);
    static void MakeCurrent(int id);
    static void RemoveGamepad(int id);
    /// Makes `Touchscreen` available before anybody has touched it.
    static void AddTouchscreen();
    /// Releases every key, button and finger, as when the window loses the focus.
    static void ReleaseAll();

    // Shorthands for tests and scripts: a press that lasts one frame.
    static void Tap(Key key) {
        SetKey(key, true);
        SetKey(key, false);
    }
    static void Click(MouseButton button = MouseButton::Left) {
        SetMouseButton(button, true);
        SetMouseButton(button, false);
    }

    /// Reads devices in every frame from now on.
    static void Start();
    static void Read();
    /// Removes all devices and handlers, and frees the cursor.
    static void Reset();
};

} // namespace engine
