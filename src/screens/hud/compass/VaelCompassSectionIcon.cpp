#include "screens/hud/compass/VaelCompassSectionIcon.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {
constexpr float Radius = 0.46f; // share of the icon's size
constexpr float RimWidth = 1.4f, TickWidth = 1.8f;
constexpr Vec2 Tick[] = {{-4, 0}, {-1, -3}, {4, 3}};
} // namespace

void VaelCompassSectionIcon::SetComplete(bool on) {
    if (std::exchange(complete, on) != on) Redraw();
}

void VaelCompassSectionIcon::Fill(GraphicMesh& mesh) {
    float radius = Radius * std::min(Rect().width, Rect().height);
    VaelUiDraw::Polyline(mesh, VaelUiDraw::Hexagon(Vec2(0), radius), RimWidth, GetColour(), true);
    if (complete) VaelUiDraw::Polyline(mesh, Tick, TickWidth, GetColour());
}
