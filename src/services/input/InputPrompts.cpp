#include "services/input/InputPrompts.h"
#include "engine/input/Gamepad.h"

#include <algorithm>
#include <charconv>

namespace {

/// One pad button: its name on each make of pad, and the names of its pictures.
struct PadWords {
    std::string_view xbox, playStation, switchPad;
    std::string_view xboxIcon, playStationIcon, switchIcon;
};

// In the order of `VaelInput::PadButton`.
constexpr PadWords Words[] = {
    {"", "", "", "None", "None", "None"},
    {"A", "CROSS", "B", "A", "Cross", "B"},
    {"B", "CIRCLE", "A", "B", "Circle", "A"},
    {"X", "SQUARE", "Y", "X", "Square", "Y"},
    {"Y", "TRIANGLE", "X", "Y", "Triangle", "X"},
    {"LB", "L1", "L", "LB", "L1", "L"},
    {"RB", "R1", "R", "RB", "R1", "R"},
    {"LT", "L2", "ZL", "LT", "L2", "ZL"},
    {"RT", "R2", "ZR", "RT", "R2", "ZR"},
    {"MENU", "OPTIONS", "+", "Menu", "Options", "Plus"},
    {"VIEW", "CREATE", "-", "View", "Share", "Minus"},
    {"LS", "L3", "LS", "LS", "L3", "LS"},
    {"RS", "R3", "RS", "RS", "R3", "RS"},
    {"D-PAD ↑", "D-PAD ↑", "D-PAD ↑", "Up", "Up", "Up"},
    {"D-PAD ↓", "D-PAD ↓", "D-PAD ↓", "Down", "Down", "Down"},
    {"D-PAD ←", "D-PAD ←", "D-PAD ←", "Left", "Left", "Left"},
    {"D-PAD →", "D-PAD →", "D-PAD →", "Right", "Right", "Right"},
};

struct KeyPicture {
    std::string_view key, name;
};
constexpr KeyPicture KeyPictures[] = {
    {"CTRL", "Ctrl"},
    {"MOUSE", "Mouse"},
    {"LEFT MOUSE", "MouseLeft"},
    {"LMB", "MouseLeft"},
    {"RMB", "MouseRight"},
    {"MMB", "MouseMiddle"},
    {"RIGHT MOUSE", "MouseRight"},
    {"WHEEL", "MouseWheel"},
    {"LEFT", "Left"},
    {"RIGHT", "Right"},
    {"UP", "Up"},
    {"DOWN", "Down"},
    {"HOME", "Home"},
    {"END", "End"},
    {"PAGE UP", "PageUp"},
    {"PAGE DOWN", "PageDown"},
    {"SPACE", "Space"},
    {"TAB", "Tab"},
    {"ALT", "Alt"},
    {"SHIFT", "Shift"},
    {"ENTER", "Enter"},
    {"ESC", "Esc"},
    {"BACKSPACE", "Backspace"},
    {"DEL", "Del"},
    {"DELETE", "Del"},
};

bool IsLetterOrDigit(char c) { return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); }

bool IsFunctionKey(std::string_view key) {
    if (key.size() < 2 || key.size() > 3 || key[0] != 'F') return false;
    int number = 0;
    auto [end, error] = std::from_chars(key.data() + 1, key.data() + key.size(), number);
    return error == std::errc() && end == key.data() + key.size() && number >= 1 && number <= 12;
}

} // namespace

PadFamily FamilyOf(const Gamepad* pad) {
    if (!pad) return PadFamily::Xbox;
    auto has = [&](std::string_view word) { return pad->layout.find(word) != std::string::npos; };
    return has("DualSense")   ? PadFamily::PS5
           : has("DualShock") ? PadFamily::PS4
           : has("Switch")    ? PadFamily::Switch
                              : PadFamily::Xbox;
}

std::string_view PadName(VaelInput::PadButton button, PadFamily family) {
    const PadWords& words = Words[int(button)];
    switch (family) {
    case PadFamily::Xbox:
        return words.xbox;
    case PadFamily::Switch:
        return words.switchPad;
    case PadFamily::PS4:
        return button == VaelInput::PadButton::View ? "SHARE" : words.playStation;
    case PadFamily::PS5:
        return words.playStation;
    }
    return {};
}

std::string_view PadIconFolder(PadFamily family) {
    constexpr std::string_view Folders[] = {"Xbox", "PS4", "PS5", "Switch"};
    return Folders[int(family)];
}

std::string_view PadIconName(VaelInput::PadButton button, PadFamily family) {
    const PadWords& words = Words[int(button)];
    return family == PadFamily::Xbox     ? words.xboxIcon
           : family == PadFamily::Switch ? words.switchIcon
                                         : words.playStationIcon;
}

std::string_view KeyIconName(std::string_view key) {
    auto found = std::ranges::find(KeyPictures, key, &KeyPicture::key);
    if (found != std::end(KeyPictures)) return found->name;
    return (key.size() == 1 && IsLetterOrDigit(key[0])) || IsFunctionKey(key) ? key : std::string_view();
}
