#include "ui/graphics/VaelUiGlyph.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {
constexpr Colour RobotRim{0.16f, 0.2f, 0.28f, 1}; // also for the arc at the robot's front
}

void VaelUiGlyph::SetShape(Shape value) {
    if (shape == value) return;
    shape = value;
    Redraw();
}

void VaelUiGlyph::SetColors(const Colour& main, const Colour& second) {
    SetColour(main);
    if (accent == second) return;
    accent = second;
    Redraw();
}

void VaelUiGlyph::SetWeight(float value) {
    if (weight == value) return;
    weight = value;
    Redraw();
}

void VaelUiGlyph::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    Vec2 centre = rect.Centre();
    float unit = std::min(rect.width, rect.height) / 2, width = weight * 2 * unit;
    const Colour& main = GetColour();
    auto at = [&](float x, float y) { return centre + Vec2(x, y) * unit; };
    auto line = [&](Vec2 a, Vec2 b) { VaelUiDraw::Line(mesh, a, b, width, main); };
    auto disc = [&](Vec2 middle, float radius, const Colour& colour) {
        VaelUiDraw::Disc(mesh, middle, radius * unit, colour);
    };
    switch (shape) {
    case Shape::Power:
        VaelUiDraw::Arc(mesh, centre, 0.66f * unit, width, 40, 320, main);
        line(at(0, 0.08f), at(0, 0.9f));
        break;
    case Shape::Check:
        line(at(-0.5f, 0.02f), at(-0.14f, -0.36f));
        line(at(-0.14f, -0.36f), at(0.52f, 0.4f));
        break;
    case Shape::Cross:
        line(at(-0.42f, -0.42f), at(0.42f, 0.42f));
        line(at(-0.42f, 0.42f), at(0.42f, -0.42f));
        break;
    case Shape::Robot:
        disc(centre, 0.96f, RobotRim);
        disc(centre, 0.84f, main);
        VaelUiDraw::Arc(mesh, centre, 0.7f * unit, 0.16f * unit, -55, 55, RobotRim);
        disc(at(0, -0.08f), 0.3f, accent);
        break;
    case Shape::Hex:
        VaelUiDraw::Polyline(mesh, VaelUiDraw::Hexagon(centre, 0.8f * unit, 30), width, main, true);
        disc(centre, 0.22f, accent);
        break;
    }
}
