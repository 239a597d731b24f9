#pragma once
#include "engine/input/ButtonState.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace engine {

/// Keys by their place on an English keyboard, so that W, A, S and D lie together on every layout.
// clang-format off
enum class Key : uint8_t {
    None,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Escape, Enter, Space, Tab, Backspace, Delete, Insert, Home, End, PageUp, PageDown,
    Left, Right, Up, Down,
    LeftShift, RightShift, LeftCtrl, RightCtrl, LeftAlt, RightAlt,
    Minus, Equals, Comma, Period, Slash, Backslash, Semicolon, Quote, Backquote, LeftBracket, RightBracket,
    Keypad0, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9,
    KeypadEnter, KeypadPlus, KeypadMinus, KeypadMultiply, KeypadDivide, KeypadPeriod,
    Other, ///< any key without a name of its own
    Count
};
// clang-format on

/// The keyboard's state in this frame. Without a keyboard, nothing is ever pressed.
struct Keyboard {
    const ButtonState& operator[](Key key) const { return keys[size_t(key)]; }
    bool Held(Key key) const { return keys[size_t(key)].Held(); }
    bool Pressed(Key key) const { return keys[size_t(key)].Pressed(); }
    bool Released(Key key) const { return keys[size_t(key)].Released(); }
    bool AnyPressed() const;

    bool ShiftHeld() const { return Held(Key::LeftShift) || Held(Key::RightShift); }
    bool CtrlHeld() const { return Held(Key::LeftCtrl) || Held(Key::RightCtrl); }
    bool AltHeld() const { return Held(Key::LeftAlt) || Held(Key::RightAlt); }

    std::array<ButtonState, size_t(Key::Count)> keys;
};

} // namespace engine
