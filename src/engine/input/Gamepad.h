#pragma once
#include "engine/input/ButtonState.h"
#include "engine/maths/Vector.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

namespace engine {

/// Gamepad buttons by position, whatever is printed on them: South is the lowest of the right thumb's four.
// clang-format off
enum class PadButton : uint8_t {
    South, East, West, North,
    LeftShoulder, RightShoulder,
    LeftTrigger, RightTrigger, ///< the triggers as buttons, pressed from half way on
    Start, Select,
    LeftStick, RightStick, ///< the sticks pressed in
    Up, Down, Left, Right,
    Count
};
// clang-format on

/// Everything a pad reports at one moment.
struct GamepadState {
    uint32_t buttons = 0; ///< one bit for each button; ignored for the triggers, whose values decide
    Vec2 leftStick{0}, rightStick{0}; ///< −1 to 1, within the unit disc; up and right are positive
    float leftTrigger = 0, rightTrigger = 0;

    GamepadState& Press(PadButton button) {
        buttons |= 1u << int(button);
        return *this;
    }
    bool operator==(const GamepadState&) const = default;
};

/// A gamepad's state in this frame. The object exists until all handlers of its removal have returned.
struct Gamepad {
    int id = 0;         ///< never used twice
    std::string name;   ///< from the system or, for a virtual pad, from the code that added it
    std::string layout; ///< decides button names: "DualSense", "DualShock", "Switch", "Xbox" or "Virtual"

    const ButtonState& operator[](PadButton button) const { return buttons[size_t(button)]; }
    Vec2 leftStick{0}, rightStick{0};
    float leftTrigger = 0, rightTrigger = 0;
    std::array<ButtonState, size_t(PadButton::Count)> buttons;
};

} // namespace engine
