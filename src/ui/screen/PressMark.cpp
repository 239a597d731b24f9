#include "ui/screen/PressMark.h"

namespace {

constexpr Key Moving[] = {Key::W,          Key::A,        Key::S,         Key::D,       Key::LeftShift,
                          Key::RightShift, Key::LeftCtrl, Key::RightCtrl, Key::LeftAlt, Key::RightAlt};

bool Down(const ButtonState& button) { return button.Held() || button.Released(); }
bool Changes(const ButtonState& button) { return button.Pressed() || button.Released(); }
bool SameDown(const ButtonState& button) { return Down(button) && !button.Pressed(); }

template <size_t N, class F> std::bitset<N> Which(const std::array<ButtonState, N>& buttons, F&& holds) {
    std::bitset<N> found;
    for (size_t i = 0; i < N; i++) found[i] = holds(buttons[i]);
    return found;
}

std::array<ButtonState, 3> MouseButtons() {
    const Mouse& mouse = Input::Mouse();
    return {mouse.left, mouse.right, mouse.middle};
}
std::array<ButtonState, size_t(PadButton::Count)> PadButtons() {
    const Gamepad* pad = Input::Gamepad();
    return pad ? pad->buttons : decltype(PadButtons())();
}

} // namespace

void PressMark::Set() {
    keys = Which(Input::Keyboard().keys, Down);
    for (Key key : Moving) keys.reset(size_t(key));
    mouse = Which(MouseButtons(), Changes);
    pad = Which(PadButtons(), Changes);
    frame = Time::Frame();
}

void PressMark::Step() {
    if (Fresh()) return;
    keys &= Which(Input::Keyboard().keys, SameDown);
    mouse &= Which(MouseButtons(), SameDown);
    pad &= Which(PadButtons(), SameDown);
}
