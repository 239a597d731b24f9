#include "screens/hud/compass/VaelCompassServiceIcon.h"
#include "screens/hud/compass/VaelCompassRibbon.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {

constexpr float DrawnSize = 28; // the size for which the symbols below are drawn
constexpr float RingRadius = 12.95f, RingWidth = 1.1f, LineWidth = 1.7f;
constexpr Colour RingColour{0.76f, 0.81f, 0.89f, 0.72f};
constexpr float UnfadedWithin = 222; // units from the tape's middle up to which no part of a mark fades

} // namespace

void VaelCompassServiceIcon::SetKind(MapMark::Kind value) {
    if (std::exchange(kind, value) != value) Redraw();
}

void VaelCompassServiceIcon::SetTapePosition(float x) {
    float was = std::exchange(tapePosition, x);
    if (was != x && std::max(std::abs(was), std::abs(x)) > UnfadedWithin) Redraw();
}

void VaelCompassServiceIcon::Fill(GraphicMesh& mesh) {
    float scale = std::min(Rect().width, Rect().height) / DrawnSize;
    const Colour& colour = GetColour();
    auto line = [&](std::initializer_list<Vec2> points, bool closed = false) {
        std::vector<Vec2> scaled(points);
        for (Vec2& point : scaled) point *= scale;
        VaelUiDraw::Polyline(mesh, scaled, LineWidth * scale, colour, closed);
    };
    VaelUiDraw::Arc(mesh, Vec2(0), RingRadius * scale, RingWidth * scale, 0, 360,
                    RingColour.WithAlpha(RingColour.a * colour.a), false);
    switch (kind) {
        using enum MapMark::Kind;
    case Station: // a building with its tower
        line({{-6, -6}, {-6, 0}, {-3, 0}, {-3, 7}, {3, 7}, {3, 0}, {6, 0}, {6, -6}}, true);
        VaelUiDraw::Disc(mesh, Vec2(0, -3) * scale, 1.3f * scale, colour);
        break;
    case Crewmate: // head and shoulders
        VaelUiDraw::Arc(mesh, Vec2(0, 4) * scale, 3 * scale, LineWidth * scale, 0, 360, colour, false);
        line({{-6, -7}, {-5, -2}, {0, -0.5f}, {5, -2}, {6, -7}}, true);
        break;
    case Waypoint:
        line({{0, 7.5f}, {6.5f, 0}, {0, -7.5f}, {-6.5f, 0}}, true);
        VaelUiDraw::Disc(mesh, Vec2(0), 1.8f * scale, colour);
        break;
    case Vehicle:
        break;
    }
    VaelCompassRibbon::FadeEnds(mesh, tapePosition);
}
