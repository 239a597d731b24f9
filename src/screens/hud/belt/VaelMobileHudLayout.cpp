#include "screens/hud/belt/VaelMobileHudLayout.h"
#include "engine/core/Application.h"
#include "engine/maths/Scalar.h"
#include "ui/key/VaelUiKey.h"
#include "ui/mobile/VaelSafeArea.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr float SmallestScale = 0.65f;
constexpr int MostSlots = 6;

using Places = VaelMobileHudLayout::Places;
constexpr Places Usual{.slot = 96,
                       .slotGap = 14,
                       .beltFoot = 28,
                       .numbersSlots = false,
                       .thumbs = 720,
                       .arrows = 208,
                       .dust = {32, 28},
                       .above = 135,
                       .beside = -16,
                       .wallet = {-32, -136},
                       .walletSize = {420, 63},
                       .walletScale = 0.7f,
                       .sector = {-28, -28},
                       .tapeWidth = 0};
/// The wallet and the sector card are side by side at the top, the belt is close to the lower edge.
constexpr Places Low{.slot = 101,
                     .slotGap = 11,
                     .beltFoot = -3,
                     .numbersSlots = true,
                     .thumbs = 975,
                     .arrows = 194,
                     .dust = {55, 32},
                     .above = 110,
                     .beside = 110,
                     .wallet = {-50, -33},
                     .walletSize = {254, 81},
                     .walletScale = 0.9f,
                     .sector = {-312, -32},
                     .tapeWidth = 1900};

} // namespace

const Places& VaelMobileHudLayout::Current() {
    return Application::Mobile() && VaelUiTheme::Current().hudMockupLayout ? Low : Usual;
}

Element& VaelMobileHudLayout::Root(Canvas& canvas) {
    if (!Application::Mobile()) return *canvas.Object().Get<Element>();
    return *VaelUiKey::Child<VaelSafeArea>(canvas, "Banner safe gameplay HUD").Object().Get<Element>();
}

float VaelMobileHudLayout::SlotWidth(int count) {
    int slots = Clamp(count, 1, MostSlots);
    return Current().slot * float(slots) + Current().slotGap * float(slots - 1);
}

float VaelMobileHudLayout::DockScale(float width, int count) {
    return Clamp((width - Current().thumbs) / (SlotWidth(count) + Current().arrows), SmallestScale, 1.0f);
}
