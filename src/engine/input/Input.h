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

/// All input devices, read once a frame, so that everybody gets the same answer within it. Devices report in
/// between, and so do tests and on-screen controls: all take the same road. Main thread only.
class Input {
public:
    static const engine::Keyboard& Keyboard();
    static const engine::Mouse& Mouse();
    /// The pad that was used last; none when there is none.
    static const engine::Gamepad* Gamepad();
    /// None before a touch screen has shown itself.
    static const engine::Touchscreen* Touchscreen();

    /// Typed characters, repeated while a key is held, with backspace as U+0008 and no other control
    /// character. The system's text input is on only while somebody listens.
    static Event<char32_t>& Typed();
    /// What an input method makes of the keys, and hasn't written yet.
    static std::string& Composed();
    /// While a code is typed, each key writes its Latin letter or digit, whatever the keyboard's alphabet,
    /// and in Chinese, Japanese and Korean no input method takes them.
    static void SetTypingCode(bool on);
    static bool TypingCode();

    /// A pad came or went. One that goes is still there until the notice has ended.
    static Event<const engine::Gamepad&, DeviceChange>& GamepadChanged();
    /// Raised right before devices are read: the last moment to report for this frame.
    static Event<>& BeforeRead();

    // Reports: they count from the next frame on.
    /// The reports that follow are this many seconds old, as when a long frame kept them waiting.
    static void SetAge(double seconds);
    static void SetKey(Key key, bool down);
    static void SetMouseButton(MouseButton button, bool down);
    static void MoveMouse(Vec2 position, Vec2 movement);
    static void Scroll(Vec2 notches);
    static void TypeCharacter(char32_t character);
    static void TypeText(std::string_view utf8);
    /// `finger` is the device's own number, free for another finger once it is up.
    static void SetTouch(int64_t finger, bool down, Vec2 position);
    static int AddGamepad(std::string name, std::string layout = "Virtual");
    static void SetGamepad(int id, const GamepadState& state);
    static void MakeCurrent(int id);
    static void RemoveGamepad(int id);
    /// A touch screen exists, though nobody has touched it yet.
    static void AddTouchscreen();
    /// Lets go of every key, button and finger, as when the window loses the focus.
    static void ReleaseAll();

    // Shorthands for tests: a press that lasts one frame.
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
