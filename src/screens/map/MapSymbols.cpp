#include "screens/map/MapSymbols.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"

using Draw = VaelUiDraw;

namespace {

Vec2 Turned(Vec2 v, float degrees) {
    float angle = degrees * DegreesToRadians, sine = std::sin(angle), cosine = std::cos(angle);
    return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
}

} // namespace

void map_symbol::Hexagon(GraphicMesh& mesh, Vec2 at, float size, const Colour& colour) {
    Draw::Shape(mesh, Draw::Hexagon(at, size / 2, 30), {&colour, 1});
}

void map_symbol::Chevron(GraphicMesh& mesh, Vec2 at, float size, float turn, const Colour& colour) {
    auto corner = [&](Vec2 place) { return at + Turned(place * (size / 2), turn); };
    Vec2 tip = corner({0, 0.9f}), notch = corner({0, -0.34f});
    Draw::Tri(mesh, tip, notch, corner({-0.74f, -0.8f}), colour);
    Draw::Tri(mesh, tip, corner({0.74f, -0.8f}), notch, colour);
    // Hides the seam between the triangles.
    if (colour.a >= 1) Draw::Bar(mesh, tip, notch, 2 * mesh.pixel, colour, colour);
}

void map_symbol::Vehicle(GraphicMesh& mesh, Vec2 at, float size, float turn, const Colour& colour) {
    auto corner = [&](float x, float y) { return at + Turned(Vec2(x, y) * (size / 2), turn); };
    Vec2 body[] = {corner(-0.36f, -0.74f), corner(-0.36f, 0.74f), corner(0.36f, 0.74f),
                   corner(0.36f, -0.74f)};
    Draw::Polyline(mesh, body, 0.2f * size / 2, colour, true);
    Draw::Line(mesh, corner(-0.22f, 0.42f), corner(0.22f, 0.42f), 0.3f * size / 2, colour);
}

void map_symbol::Station(GraphicMesh& mesh, Vec2 at, float size, const Colour& colour) {
    float half = 0.78f * size / 2;
    Vec2 corners[] = {at + Vec2(0, half), at + Vec2(half, 0), at - Vec2(0, half), at - Vec2(half, 0)};
    Draw::Polyline(mesh, corners, 0.26f * size / 2, colour, true);
}

void map_symbol::Flag(GraphicMesh& mesh, Vec2 at, float size, const Colour& colour) {
    float unit = size / 2;
    Draw::Bar(mesh, at, at + Vec2(0, 1.8f * unit), 0.2f * unit, colour, colour);
    Draw::Box(mesh, at + Vec2(0, 0.88f * unit), at + Vec2(1.38f * unit, 1.76f * unit), colour, colour);
}

void map_symbol::Site(GraphicMesh& mesh, Vec2 at, float size, const Colour& colour) {
    float unit = size / 2;
    for (float side : {-1.0f, 1.0f})
        Draw::Line(mesh, at + Vec2(side * 0.3f, 0.8f) * unit, at + Vec2(side * 0.74f, 0.06f) * unit,
                   0.18f * unit, colour);
    Draw::Box(mesh, at + Vec2(-0.46f, 0.72f) * unit, at + Vec2(0.46f, 1.36f) * unit, colour, colour);
    Draw::Bar(mesh, at + Vec2(0, 1.3f) * unit, at + Vec2(0, 1.75f) * unit, 0.14f * unit, colour, colour);
}

Vec2 map_symbol::Waypoint(GraphicMesh& mesh, Vec2 at, float height, float grown, const Colour& colour,
                          const Colour& face) {
    constexpr float Radius = 12, Rim = 2.5f;
    Vec2 head = at + Vec2(0, height * grown + 10);
    float size = 0.3f + 0.7f * grown;
    Draw::Disc(mesh, at, 3, colour);
    Draw::Bar(mesh, at, at + Vec2(0, height * grown), 2, colour, colour);
    Draw::Disc(mesh, head, Radius * size, colour);
    Draw::Disc(mesh, head, (Radius - Rim) * size, face);
    return head;
}

void MapSymbol::SetKind(Kind value) {
    if (std::exchange(kind, value) != value) Redraw();
}

void MapSymbol::Fill(GraphicMesh& mesh) {
    engine::Rect box = Rect();
    float size = std::min(box.width, box.height);
    Vec2 middle = box.Centre();
    switch (kind) {
    case Kind::Hexagon:
        return map_symbol::Hexagon(mesh, middle, size, GetColour());
    case Kind::Flag:
        return map_symbol::Flag(mesh, middle - Vec2(0.32f, 0.45f) * size, size, GetColour());
    case Kind::Site:
        return map_symbol::Site(mesh, middle - Vec2(0, 0.45f) * size, size, GetColour());
    case Kind::Dot:
        return Draw::Disc(mesh, middle, size / 2, GetColour());
    }
}
