#include "screens/hud/graphics/VaelHudProgressRing.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {
constexpr float Margin = 2, LeastChange = 1e-4f;
}

void VaelHudProgressRing::SetProgress(float value, const Colour& tint) {
    value = Clamp01(value);
    if (std::abs(value - amount) <= LeastChange && tint == activeColor) return;
    amount = value;
    activeColor = tint;
    Redraw();
}

void VaelHudProgressRing::Fill(GraphicMesh& mesh) {
    float radius = std::min(Rect().width, Rect().height) / 2 - Margin;
    if (thickness >= radius) return;
    VaelUiDraw::Arc(mesh, Vec2(0), radius, thickness, 0, 360, trackColor, false);
    if (amount > 0)
        VaelUiDraw::Arc(mesh, Vec2(0), radius, thickness, 0, 360 * amount, activeColor, amount < 1);
}
