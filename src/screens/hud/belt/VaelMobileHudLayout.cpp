#include "screens/hud/belt/VaelMobileHudLayout.h"
#include "engine/core/Application.h"
#include "engine/maths/Scalar.h"
#include "ui/key/VaelUiKey.h"
#include "ui/mobile/VaelSafeArea.h"

static constexpr float Slot = 96, Gap = 14, Thumbs = 720, Margin = 208, SmallestScale = 0.65f; // units
static constexpr int MostSlots = 6;

Element& VaelMobileHudLayout::Root(Canvas& canvas) {
    if (!Application::Mobile()) return *canvas.Object().Get<Element>();
    return *VaelUiKey::Child<VaelSafeArea>(canvas, "Banner safe gameplay HUD").Object().Get<Element>();
}

float VaelMobileHudLayout::SlotWidth(int count) {
    int slots = Clamp(count, 1, MostSlots);
    return Slot * float(slots) + Gap * float(slots - 1);
}

float VaelMobileHudLayout::DockScale(float width, int count) {
    return Clamp((width - Thumbs) / (SlotWidth(count) + Margin), SmallestScale, 1.0f);
}
