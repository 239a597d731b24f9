#include "screens/hud/graphics/VaelHudGlyph.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"
#include "ui/graphics/VaelUseIcon.h"

namespace {

constexpr float LineWidth = 2.4f;
constexpr float DegreesPerStep = 15; // between two points of an arc

class Sign {
public:
    VaelHudGlyph::Lines lines;

    void Path(std::vector<Vec2> points) { lines.push_back(std::move(points)); }
    void Box(float x, float y, float width, float height) {
        Path({{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}, {x, y}});
    }
    void Arc(Vec2 centre, float radius, float from, float to) {
        std::vector<Vec2> points;
        int steps = int(std::ceil((to - from) / DegreesPerStep));
        for (int i = 0; i <= steps; i++) {
            float angle = Lerp(from, to, float(i) / float(steps)) * DegreesToRadians;
            points.push_back(centre + radius * Vec2(std::cos(angle), std::sin(angle)));
        }
        Path(std::move(points));
    }
    void Circle(Vec2 centre, float radius) { Arc(centre, radius, 0, 360); }
};

} // namespace

VaelHudGlyph::Lines VaelHudGlyph::LinesOf(Symbol symbol) {
    constexpr Vec2 Middle(0.5f);
    Sign sign;
    switch (symbol) {
    case Symbol::Menu:
        for (float y : {0.25f, 0.5f, 0.75f}) sign.Path({{0.15f, y}, {0.85f, y}});
        break;
    case Symbol::Map:
        sign.Circle({0.5f, 0.63f}, 0.25f);
        sign.Circle({0.5f, 0.63f}, 0.075f);
        sign.Path({{0.29f, 0.48f}, {0.5f, 0.08f}, {0.71f, 0.48f}});
        break;
    case Symbol::Scan:
        for (float radius : {0.36f, 0.22f, 0.07f}) sign.Circle(Middle, radius);
        sign.Path({Middle, {0.82f, 0.82f}});
        break;
    case Symbol::View:
        sign.Path({{0.06f, 0.5f},
                   {0.29f, 0.72f},
                   {0.71f, 0.72f},
                   {0.94f, 0.5f},
                   {0.71f, 0.28f},
                   {0.29f, 0.28f},
                   {0.06f, 0.5f}});
        sign.Circle(Middle, 0.17f);
        break;
    case Symbol::Crew:
        sign.Circle({0.5f, 0.72f}, 0.13f);
        sign.Circle({0.18f, 0.65f}, 0.1f);
        sign.Circle({0.82f, 0.65f}, 0.1f);
        sign.Box(0.33f, 0.16f, 0.34f, 0.35f);
        sign.Path({{0.06f, 0.18f}, {0.06f, 0.42f}, {0.23f, 0.45f}});
        sign.Path({{0.94f, 0.18f}, {0.94f, 0.42f}, {0.77f, 0.45f}});
        break;
    case Symbol::Manual:
        sign.Box(0.08f, 0.18f, 0.4f, 0.62f);
        sign.Box(0.52f, 0.18f, 0.4f, 0.62f);
        sign.Path({{0.5f, 0.12f}, {0.5f, 0.8f}});
        break;
    case Symbol::Hand:
        sign.Box(0.3f, 0.12f, 0.43f, 0.38f);
        sign.Path({{0.3f, 0.4f}, {0.14f, 0.57f}, {0.12f, 0.45f}, {0.3f, 0.2f}});
        for (float tip : {0.74f, 0.91f, 0.84f, 0.74f}) {
            float x = 0.31f + 0.135f * float(sign.lines.size() - 2);
            sign.Path({{x, 0.45f}, {x, tip}});
        }
        break;
    case Symbol::Lock:
        sign.Box(0.2f, 0.12f, 0.6f, 0.46f);
        sign.Arc({0.5f, 0.59f}, 0.23f, 0, 180);
        for (float x : {0.27f, 0.73f}) sign.Path({{x, 0.59f}, {x, 0.72f}});
        sign.Path({{0.5f, 0.28f}, {0.5f, 0.4f}});
        break;
    case Symbol::Action:
        sign.Circle(Middle, 0.23f);
        sign.Circle(Middle, 0.08f);
        for (int i = 0; i < 8; i++) {
            float angle = float(i) * Pi / 4;
            Vec2 way{std::cos(angle), std::sin(angle)};
            sign.Path({Middle + way * 0.24f, Middle + way * 0.38f});
        }
        break;
    case Symbol::Jump:
        for (float y : {0.32f, 0.48f}) sign.Path({{0.16f, y}, {0.5f, y + 0.34f}, {0.84f, y}});
        break;
    case Symbol::Capsule:
        sign.Box(0.27f, 0.15f, 0.46f, 0.55f);
        sign.Arc({0.5f, 0.7f}, 0.23f, 0, 180);
        sign.Path({{0.2f, 0.25f}, {0.8f, 0.25f}});
        break;
    case Symbol::Left:
        sign.Path({{0.64f, 0.15f}, {0.3f, 0.5f}, {0.64f, 0.85f}});
        break;
    case Symbol::Right:
        sign.Path({{0.36f, 0.15f}, {0.7f, 0.5f}, {0.36f, 0.85f}});
        break;
    case Symbol::Tool:
        sign.Path({{0.25f, 0.15f}, {0.66f, 0.72f}});
        sign.Path({{0.5f, 0.8f}, {0.8f, 0.6f}, {0.92f, 0.74f}, {0.62f, 0.94f}, {0.5f, 0.8f}});
        break;
    case Symbol::Use:
        for (const VaelUseIcon::Stroke& stroke : VaelUseIcon::Strokes) sign.Path({stroke[0], stroke[1]});
        break;
    case Symbol::Close:
        sign.Path({{0.22f, 0.22f}, {0.78f, 0.78f}});
        sign.Path({{0.22f, 0.78f}, {0.78f, 0.22f}});
        break;
    case Symbol::Save:
        sign.Box(0.16f, 0.14f, 0.68f, 0.72f);
        sign.Box(0.3f, 0.14f, 0.4f, 0.24f);
        sign.Path({{0.32f, 0.86f}, {0.32f, 0.62f}, {0.66f, 0.62f}, {0.66f, 0.86f}});
        break;
    case Symbol::Home:
        sign.Path({{0.1f, 0.5f}, {0.5f, 0.86f}, {0.9f, 0.5f}});
        sign.Box(0.22f, 0.14f, 0.56f, 0.42f);
        sign.Box(0.42f, 0.14f, 0.16f, 0.24f);
        break;
    case Symbol::Exit:
        sign.Path({{0.58f, 0.84f}, {0.16f, 0.84f}, {0.16f, 0.16f}, {0.58f, 0.16f}});
        sign.Path({{0.42f, 0.5f}, {0.9f, 0.5f}});
        sign.Path({{0.74f, 0.66f}, {0.9f, 0.5f}, {0.74f, 0.34f}});
        break;
    }
    return sign.lines;
}

void VaelHudGlyph::SetIcon(Symbol value) {
    if (symbol == value) return;
    symbol = value;
    Redraw();
}

void VaelHudGlyph::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    for (std::vector<Vec2>& line : LinesOf(symbol)) {
        for (Vec2& point : line) point = Vec2(rect.x, rect.y) + point * Vec2(rect.width, rect.height);
        bool closed = line.front() == line.back();
        if (closed) line.pop_back();
        VaelUiDraw::Polyline(mesh, line, LineWidth, GetColour(), closed);
    }
}
