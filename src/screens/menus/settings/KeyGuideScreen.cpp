#include "screens/menus/settings/KeyGuideScreen.h"
#include "engine/platform/Platform.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <regex>

namespace {

using B = VaelInput::PadButton;
std::string P(B button) { return VaelInput::P(button); }

std::string Pair(B first, B second) {
    constexpr std::string_view Cross = "D-PAD ";
    std::string a = P(first), b = P(second);
    if (a.starts_with(Cross) && b.starts_with(Cross)) b.erase(0, Cross.size());
    return a + " " + b;
}

/// Names keys as they are printed on the player's keyboard: "ZQSD" instead of "WASD" on a French one. In this
/// guide, keys stand before a "/", and the buttons of a pad, which stay as they are, behind it.
std::string AsPrinted(std::string text) {
    static const std::regex keys("(^| )(WASD|M N|E F|W S|A D|[A-Z])(?= /)");
    const std::string english = text;
    for (std::sregex_iterator found(english.begin(), english.end(), keys), end; found != end; ++found) {
        auto first = text.begin() + found->position();
        std::transform(first, first + found->length(), first, Platform::PrintedLetter);
    }
    return text;
}

struct Line {
    std::string keys;
    std::string_view action;
};

std::vector<Line> OnFoot() {
    return {{std::string(VaelLoc::T("WASD / Left stick")), VaelLoc::C("walking", "Move")},
            {VaelLoc::F("SPACE / {0}", P(B::A)), VaelLoc::T("Jump (again in the air: jetpack)")},
            {std::string(VaelLoc::T("Mouse / Right stick")), VaelLoc::T("Look")},
            {"C / " + P(B::RS), VaelLoc::T("Cycle camera")},
            {VaelLoc::F("M N / {0} hold", P(B::Up)), VaelLoc::T("Map views / helmet lamp")},
            {VaelLoc::F("TAB / {0} (hold)", P(B::View)), VaelLoc::T("Session scoreboard")},
            {"H  F5", VaelLoc::T("Field manual / hide the HUD")},
            {VaelLoc::F("B / hold {0}", P(B::Down)), VaelLoc::T("Gravity boots on / off")}};
}

std::vector<Line> Tools() {
    return {{VaelLoc::F("LEFT MOUSE / {0}", P(B::RT)), VaelLoc::T("Use the held tool")},
            {VaelLoc::F("1-6, wheel / {0} {1}", P(B::LB), P(B::RB)), VaelLoc::T("Select tool slot")},
            {VaelLoc::F("Building tool: RMB X / {0} {1}", P(B::LT), P(B::X)),
             VaelLoc::T("Build menu / remove mode")},
            {"E F / " + P(B::Y) + " " + P(B::X), VaelLoc::T("Collect / interact")},
            {"Q / " + P(B::B), VaelLoc::T("Drop carried capsule")},
            {"G / " + P(B::Down), VaelLoc::T("Region scan")},
            {std::string(VaelLoc::T("ENTER")), VaelLoc::T("Write to the crew")}};
}

} // namespace

void KeyGuideScreen::Build() {
    constexpr float Left = 64, Middle = 644, Top = 170, Pitch = 52, KeyWidth = 230;
    VaelSimpleKit kit;
    AddBand(kit, VaelLoc::T("CONTROLS"));
    auto column = [&](std::string_view title, float x, const std::vector<Line>& lines) {
        kit.Caption(Frame(), title, x, Top, 540);
        float y = Top + 44;
        for (const Line& line : lines) {
            auto text = [&](std::string_view value, float from, float width, float size, float least,
                            const Colour& colour, UiKit::Face face) {
                Text& label = kit.Text(Frame(), value, from, y, width, 40, size, colour, face, AlignX::Left,
                                       AlignY::Midline);
                label.SetAutoSize(least, size);
            };
            text(AsPrinted(line.keys), x, KeyWidth, 16, 10, VaelSimpleKit::Orange(), kit.bold);
            text(line.action, x + KeyWidth + 16, 540 - KeyWidth - 16, 20, 12, VaelSimpleKit::Cream(),
                 kit.text);
            y += Pitch;
        }
    };
    column(VaelLoc::T("ON FOOT"), Left, OnFoot());
    column(VaelLoc::T("TOOLS & EQUIPMENT"), Middle, Tools());

    kit.Caption(Frame(), VaelLoc::T("DRIVING"), Left, 660, 600);
    auto line = [&](std::string value, float y, float size, const Colour& colour) {
        Text& text = kit.Text(Frame(), AsPrinted(std::move(value)), Left, y, 1086, 30, size, colour);
        text.SetWrap(false);
        text.SetAutoSize(11, size);
    };
    line(VaelLoc::F("W / {0} Drive   S / {1} Brake, reverse   A D / Left stick Steer   SHIFT / {2} Boost   "
                    "LMB / {3} Cleaning   F / {4} Exit",
                    P(B::RT), P(B::LT), P(B::A), P(B::RB), P(B::X)),
         700, 19, VaelSimpleKit::Cream());
    line(VaelLoc::F("T / {0}  Load, unload capsules     C / {1}  Cruise control     Wheel / {2}  Suction     "
                    "L / {3}  Lights",
                    P(B::B), P(B::LB), Pair(B::Left, B::Right), P(B::Up)),
         736, 17, VaelSimpleKit::Faint());
    line(std::string(VaelLoc::T("In the air:  W S / Left stick  Flip     A D / Left stick  Spin")), 770, 17,
         VaelSimpleKit::Faint());
    AddFoot(kit, {});
}
