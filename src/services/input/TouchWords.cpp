#include "services/input/TouchWords.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

namespace {

using Button = VaelInput::PadButton;

/// Marks the texts for translation here, because the table below repeats some of them.
[[maybe_unused]] constexpr const char* Translated[] = {
    VaelLoc::N("JUMP"),     VaelLoc::N("OK"),     VaelLoc::N("CAPSULE"), VaelLoc::N("CARGO"),
    VaelLoc::N("BACK"),     VaelLoc::N("REMOVE"), VaelLoc::N("ACTION"),  VaelLoc::N("PARTS"),
    VaelLoc::N("INTERACT"), VaelLoc::N("TURN"),   VaelLoc::N("TOOL"),    VaelLoc::N("CRUISE"),
    VaelLoc::N("WORK"),     VaelLoc::N("CLOSE"),  VaelLoc::N("LOCK"),    VaelLoc::N("BRAKE"),
    VaelLoc::N("PLACE"),    VaelLoc::N("MENU"),   VaelLoc::N("CREW"),    VaelLoc::N("HOME"),
    VaelLoc::N("VIEW"),     VaelLoc::N("RAISE"),  VaelLoc::N("MAP"),     VaelLoc::N("LIGHTS"),
    VaelLoc::N("UP"),       VaelLoc::N("LOWER"),  VaelLoc::N("SCAN"),    VaelLoc::N("DOWN"),
    VaelLoc::N("UNDO"),     VaelLoc::N("LEFT"),   VaelLoc::N("FREE"),    VaelLoc::N("RIGHT"),
    VaelLoc::N("BUILD")};

struct Words {
    const char *building, *foot, *vehicle, *menu;
};

// In the order of `VaelInput::PadButton`. The signs are the same in all languages.
constexpr Words All[] = {
    {"", "", "", ""},
    {"JUMP", "JUMP", "JUMP", "OK"},
    {"CAPSULE", "CAPSULE", "CARGO", "BACK"},
    {"REMOVE", "ACTION", "ACTION", ""},
    {"PARTS", "INTERACT", "INTERACT", ""},
    {"TURN", "TOOL", "CRUISE", "L"},
    {"TURN", "TOOL", "WORK", "R"},
    {"CLOSE", "LOCK", "BRAKE", "L2"},
    {"PLACE", "USE", "USE", "R2"},
    {"MENU", "MENU", "MENU", "MENU"},
    {"CREW", "CREW", "CREW", ""},
    {"HOME", "HOME", "HOME", ""},
    {"VIEW", "VIEW", "VIEW", ""},
    {"RAISE", "MAP", "LIGHTS", "UP"},
    {"LOWER", "SCAN", "SCAN", "DOWN"},
    {"UNDO", "−", "−", "LEFT"},
    {"FREE", "+", "+", "RIGHT"},
};

struct Icon {
    std::string_view word, name;
};
constexpr Icon Icons[] = {
    {"BACK", "Back"},        {"ESC", "Back"},       {"RIGHT MOUSE", "Back"},
    {"RMB", "Back"},         {"SPACE", "Jump"},     {"JUMP", "Jump"},
    {"TAB", "Capsule"},      {"Q", "Capsule"},      {"CAPSULE", "Capsule"},
    {"CARGO", "Capsule"},    {"ACTION", "Action"},  {"REMOVE", "Action"},
    {"R", "Action"},         {"LOCK", "Lock"},      {"C", "Lock"},
    {"L", "Lock"},           {"TAP", "Tap"},        {"TOUCH", "Tap"},
    {"CLICK", "Tap"},        {"UNDO", "Undo"},      {"Z", "Undo"},
    {"LEAVE", "Leave"},      {"STAND UP", "Leave"}, {"INTERACT", "Interact"},
    {"E", "Interact"},       {"MENU", "Menu"},      {"DRAG", "Drag"},
    {"SWIPE", "Drag"},       {"SCROLL", "Drag"},    {"WHEEL", "Drag"},
    {"WASD", "Joystick"},    {"MOVE", "Joystick"},  {"JOYSTICK", "Joystick"},
    {"FREE", "Free"},        {"F", "Free"},         {"USE", "Use"},
    {"NEW GAME", "NewGame"},
};

} // namespace

std::string_view TouchWords::English(Button button, Context context) {
    const Words& words = All[size_t(button)];
    if (context == Context::BuildTool && button == Button::X) return "REMOVE";
    if (context == Context::BuildTool && button == Button::LT) return "BUILD";
    if (context == Context::BuildTool && button >= Button::Left) return words.building;
    return context == Context::Menu       ? words.menu
           : context == Context::Building ? words.building
           : context == Context::Vehicle  ? words.vehicle
                                          : words.foot;
}

std::string TouchWords::Label(Button button, Context context) {
    std::string_view english = English(button, context);
    // Letters and short names such as L2 aren't translated.
    bool word = english.size() > 2 || english == "OK" || english == "UP";
    std::string label(english == "USE" ? VaelLoc::C("touch button", "USE") // elsewhere it means "purpose"
                      : word           ? VaelLoc::T(english)
                                       : english);
    // On foot and while building, LB and RB do the same thing in opposite directions, which the signs < and >
    // show.
    bool turns = context != Context::Menu && context != Context::Vehicle;
    if (turns && button == Button::LB) return "< " + label;
    return turns && button == Button::RB ? label + " >" : label;
}

std::string_view TouchWords::IconName(std::string_view word, bool playing) {
    if (word == "LMB" || word == "LEFT MOUSE") return playing ? "Use" : "Tap";
    auto found = std::ranges::find(Icons, word, &Icon::word);
    return found == std::end(Icons) ? std::string_view() : found->name;
}

std::optional<TouchWords::Context>& TouchWords::Describing() {
    static std::optional<Context> context;
    return context;
}
