#include "ui/screen/PressMark.h"
#include "engine/core/Time.h"

#include <algorithm>

namespace {

constexpr Key Moving[] = {Key::W,          Key::A,        Key::S,         Key::D,       Key::LeftShift,
                          Key::RightShift, Key::LeftCtrl, Key::RightCtrl, Key::LeftAlt, Key::RightAlt};

bool Down(const ButtonState& button) { return button.Held() || button.Released(); }

template <size_t N> std::bitset<N> AllDown(const std::array<ButtonState, N>& buttons) {
    std::bitset<N> down;
    for (size_t i = 0; i < N; i++) down[i] = Down(buttons[i]);
    return down;
}

std::bitset<3> MouseDown() {
    const Mouse& mouse = Input::Mouse();
    return AllDown(std::array{mouse.left, mouse.right, mouse.middle});
}

} // namespace

void PressMark::Set() {
    keys = AllDown(Input::Keyboard().keys);
    for (Key key : Moving) keys.reset(size_t(key));
    mouse = MouseDown();
    pad = Input::Gamepad() ? AllDown(Input::Gamepad()->buttons) : decltype(pad)();
    frame = Time::Frame();
}

void PressMark::Follow() {
    keys &= AllDown(Input::Keyboard().keys);
    mouse &= MouseDown();
    pad &= Input::Gamepad() ? AllDown(Input::Gamepad()->buttons) : decltype(pad)();
}

bool PressMark::Over() const {
    return frame != Time::Frame() && keys.none() && mouse.none() && pad.none();
}
