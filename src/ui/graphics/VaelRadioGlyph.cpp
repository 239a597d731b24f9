#include "ui/graphics/VaelRadioGlyph.h"
#include "ui/graphics/VaelUiDraw.h"

void VaelRadioGlyph::Set(Shape newShape, const Colour& tint) {
    SetColour(tint);
    if (shape == newShape) return;
    shape = newShape;
    Redraw();
}

namespace {

// Draws round a centre. Points are in units of half the symbol's size, y upwards.
struct Pencil {
    GraphicMesh& mesh;
    Vec2 centre;
    float unit, width; ///< `width` is that of the lines
    const Colour& colour;

    Vec2 At(Vec2 point) const { return centre + point * unit; }
    void Line(Vec2 a, Vec2 b, float share = 1) const {
        VaelUiDraw::Line(mesh, At(a), At(b), width * share, colour);
    }
    void Tri(Vec2 a, Vec2 b, Vec2 c) const { VaelUiDraw::Tri(mesh, At(a), At(b), At(c), colour); }
    void Pill(Vec2 low, Vec2 high) const { VaelUiDraw::Pill(mesh, At(low), At(high), colour, colour); }
    void Disc(Vec2 middle, float radius) const { VaelUiDraw::Disc(mesh, At(middle), radius * unit, colour); }
    void Arc(Vec2 middle, float radius, float from, float to, float share = 0.8f) const {
        VaelUiDraw::Arc(mesh, At(middle), radius * unit, width * share, from, to, colour);
    }

    void Loudspeaker() const {
        VaelUiDraw::Box(mesh, At({-0.7f, -0.24f}), At({-0.38f, 0.24f}), colour, colour);
        Tri({-0.42f, -0.24f}, {-0.42f, 0.24f}, {-0.04f, 0.6f});
        Tri({-0.42f, -0.24f}, {-0.04f, 0.6f}, {-0.04f, -0.6f});
    }
    void Loop() const {
        constexpr float Radius = 0.58f;
        Arc({0, 0}, Radius, 60, 330, 1);
        Vec2 start = Radius * Vec2(0.866f, 0.5f);
        Tri(start + Vec2(-0.05f, 0.26f), start + Vec2(0.3f, -0.12f), start + Vec2(-0.3f, -0.18f));
    }
    void CrossedWays() const {
        for (float side : {1.0f, -1.0f}) {
            Line({-0.78f, -0.48f * side}, {-0.42f, -0.48f * side});
            Line({-0.42f, -0.48f * side}, {0.2f, 0.48f * side});
            Line({0.2f, 0.48f * side}, {0.4f, 0.48f * side});
            Tri({0.36f, 0.48f * side + 0.36f}, {0.88f, 0.48f * side}, {0.36f, 0.48f * side - 0.36f});
        }
    }
};

} // namespace

void VaelRadioGlyph::Fill(GraphicMesh& mesh) {
    constexpr float Weight = 0.12f; // width of the lines, as a share of the symbol's size
    engine::Rect rect = Rect();
    float unit = std::min(rect.width, rect.height) / 2;
    Pencil draw{mesh, rect.Centre(), unit, 2 * Weight * unit, GetColour()};
    switch (shape) {
    case Shape::Play:
        return draw.Tri({-0.42f, -0.62f}, {-0.42f, 0.62f}, {0.66f, 0});
    case Shape::Pause:
        draw.Pill({-0.5f, -0.6f}, {-0.14f, 0.6f});
        return draw.Pill({0.14f, -0.6f}, {0.5f, 0.6f});
    case Shape::Next:
        draw.Tri({-0.62f, -0.55f}, {-0.62f, 0.55f}, {0.3f, 0});
        return draw.Pill({0.36f, -0.55f}, {0.62f, 0.55f});
    case Shape::Previous:
        draw.Tri({0.62f, -0.55f}, {0.62f, 0.55f}, {-0.3f, 0});
        return draw.Pill({-0.62f, -0.55f}, {-0.36f, 0.55f});
    case Shape::Shuffle:
        return draw.CrossedWays();
    case Shape::Repeat:
        return draw.Loop();
    case Shape::RepeatOne:
        draw.Loop();
        return draw.Line({0, -0.26f}, {0, 0.26f}, 0.85f);
    case Shape::Speaker:
        draw.Loudspeaker();
        draw.Arc({-0.06f, 0}, 0.36f, 45, 135);
        return draw.Arc({-0.06f, 0}, 0.66f, 40, 140);
    case Shape::Muted:
        draw.Loudspeaker();
        draw.Line({0.2f, -0.3f}, {0.7f, 0.3f}, 0.85f);
        return draw.Line({0.2f, 0.3f}, {0.7f, -0.3f}, 0.85f);
    case Shape::Broadcast:
        draw.Disc({0, 0}, 0.17f);
        for (float side : {0.0f, 180.0f}) {
            draw.Arc({0, 0}, 0.42f, 40 + side, 140 + side);
            draw.Arc({0, 0}, 0.74f, 45 + side, 135 + side);
        }
        return;
    case Shape::Note:
        draw.Disc({-0.22f, -0.48f}, 0.26f);
        draw.Line({0.02f, -0.46f}, {0.02f, 0.64f});
        return draw.Line({0.02f, 0.64f}, {0.5f, 0.34f});
    case Shape::Plus:
        draw.Line({-0.55f, 0}, {0.55f, 0});
        return draw.Line({0, -0.55f}, {0, 0.55f});
    case Shape::Up:
        draw.Line({-0.5f, -0.22f}, {0, 0.3f});
        return draw.Line({0, 0.3f}, {0.5f, -0.22f});
    case Shape::Down:
        draw.Line({-0.5f, 0.22f}, {0, -0.3f});
        return draw.Line({0, -0.3f}, {0.5f, 0.22f});
    case Shape::Bin:
        draw.Line({-0.58f, 0.42f}, {0.58f, 0.42f});
        draw.Line({-0.18f, 0.6f}, {0.18f, 0.6f});
        draw.Line({-0.42f, 0.3f}, {-0.32f, -0.62f});
        draw.Line({0.42f, 0.3f}, {0.32f, -0.62f});
        return draw.Line({-0.32f, -0.62f}, {0.32f, -0.62f});
    case Shape::PlayNext:
        draw.Tri({-0.62f, -0.1f}, {-0.62f, 0.66f}, {-0.02f, 0.28f});
        draw.Line({-0.6f, -0.5f}, {0.6f, -0.5f});
        draw.Line({0.18f, 0.08f}, {0.6f, 0.08f});
        return draw.Line({0.18f, 0.38f}, {0.6f, 0.38f});
    }
}
