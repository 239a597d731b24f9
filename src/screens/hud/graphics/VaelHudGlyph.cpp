#include "screens/hud/graphics/VaelHudGlyph.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"

namespace {
constexpr float LineWidth = 2.4f;
}

void VaelHudGlyph::SetIcon(Symbol value) {
    if (symbol == value) return;
    symbol = value;
    Redraw();
}

// Places and lengths are shares of the element, from its lower left corner.
void VaelHudGlyph::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    auto at = [&](Vec2 share) { return Vec2(rect.x, rect.y) + share * Vec2(rect.width, rect.height); };
    auto path = [&](std::vector<Vec2> points, bool closed = false) {
        for (Vec2& point : points) point = at(point);
        VaelUiDraw::Polyline(mesh, points, LineWidth, GetColour(), closed);
    };
    auto box = [&](float x, float y, float width, float height) {
        path({{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}}, true);
    };
    auto circle = [&](Vec2 centre, float radius) {
        float units = radius * std::min(rect.width, rect.height);
        VaelUiDraw::Arc(mesh, at(centre), units, LineWidth, 0, 360, GetColour(), false);
    };
    switch (symbol) {
    case Symbol::Crew:
        circle({0.5f, 0.72f}, 0.13f), circle({0.18f, 0.65f}, 0.1f), circle({0.82f, 0.65f}, 0.1f);
        box(0.33f, 0.16f, 0.34f, 0.35f);
        path({{0.06f, 0.18f}, {0.06f, 0.42f}, {0.23f, 0.45f}});
        path({{0.94f, 0.18f}, {0.94f, 0.42f}, {0.77f, 0.45f}});
        break;
    case Symbol::Manual:
        box(0.08f, 0.18f, 0.4f, 0.62f), box(0.52f, 0.18f, 0.4f, 0.62f);
        path({{0.5f, 0.12f}, {0.5f, 0.8f}});
        break;
    case Symbol::Action:
        circle({0.5f, 0.5f}, 0.23f), circle({0.5f, 0.5f}, 0.08f);
        for (int i = 0; i < 8; i++) {
            float angle = float(i) * Pi / 4;
            Vec2 way{std::cos(angle), std::sin(angle)};
            path({Vec2(0.5f) + way * 0.24f, Vec2(0.5f) + way * 0.38f});
        }
        break;
    case Symbol::Save:
        box(0.16f, 0.14f, 0.68f, 0.72f), box(0.3f, 0.14f, 0.4f, 0.24f);
        path({{0.32f, 0.86f}, {0.32f, 0.62f}, {0.66f, 0.62f}, {0.66f, 0.86f}});
        break;
    case Symbol::Home:
        path({{0.1f, 0.5f}, {0.5f, 0.86f}, {0.9f, 0.5f}});
        box(0.22f, 0.14f, 0.56f, 0.42f), box(0.42f, 0.14f, 0.16f, 0.24f);
        break;
    case Symbol::Exit:
        path({{0.58f, 0.84f}, {0.16f, 0.84f}, {0.16f, 0.16f}, {0.58f, 0.16f}});
        path({{0.42f, 0.5f}, {0.9f, 0.5f}});
        path({{0.74f, 0.66f}, {0.9f, 0.5f}, {0.74f, 0.34f}});
        break;
    }
}
