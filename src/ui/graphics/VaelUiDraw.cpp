#include "ui/graphics/VaelUiDraw.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr float ShortestLine = 1e-3f;
constexpr float SharpestMitre = 4; // larger values let soft edges stick out further at sharp corners

Vec2 Clock(float degrees) {
    float angle = degrees * DegreesToRadians;
    return {std::sin(angle), std::cos(angle)};
}

/// Returns enough steps for a circle to look round: its sides are within a tenth of a pixel of the true
/// circle.
int StepsRound(const GraphicMesh& mesh, float radius, float degrees = 360) {
    float step =
        2 * std::acos(1 - std::min(0.1f * mesh.pixel / std::max(radius, 1e-3f), 0.5f)) * RadiansToDegrees;
    return std::max(4, int(std::ceil(std::abs(degrees) / step)));
}

Vec2 Normal(Vec2 from, Vec2 to) {
    Vec2 along = Normalize(to - from);
    return {along.y, -along.x};
}

} // namespace

void VaelUiDraw::Shape(GraphicMesh& mesh, std::span<const Vec2> corners, std::span<const Colour> colours) {
    int count = int(corners.size());
    float area = 0;
    Vec2 middle(0);
    for (int i = 0; i < count; i++) {
        Vec2 a = corners[size_t(i)], b = corners[size_t((i + 1) % count)];
        area += a.x * b.y - a.y * b.x;
        middle += a / float(count);
    }
    float outwards = area < 0 ? -0.5f : 0.5f;
    uint32_t first = mesh.Count();
    for (int i = 0; i < count; i++) {
        Vec2 corner = corners[size_t(i)];
        Vec2 before = Normal(corners[size_t((i + count - 1) % count)], corner),
             after = Normal(corner, corners[size_t((i + 1) % count)]);
        Vec2 aside =
            (before + after) / std::max(1 + Dot(before, after), 1 / SharpestMitre) * mesh.pixel * outwards;
        // In shapes smaller than a pixel, the soft edge begins at the middle.
        Vec2 inside = middle - corner;
        Vec2 inner = Dot(aside, aside) < Dot(inside, inside) ? corner - aside : middle;
        const Colour& colour = colours[colours.size() == 1 ? 0 : size_t(i)];
        mesh.AddVertex(inner, colour);
        mesh.AddVertex(corner + aside, colour.WithAlpha(0));
    }
    for (uint32_t i = 0; i < uint32_t(count); i++) {
        uint32_t here = first + 2 * i, next = first + 2 * ((i + 1) % uint32_t(count));
        if (i > 0 && i + 1 < uint32_t(count)) mesh.AddTriangle(first, here, next);
        mesh.AddTriangle(here, here + 1, next + 1);
        mesh.AddTriangle(here, next + 1, next);
    }
}

void VaelUiDraw::Box(GraphicMesh& mesh, Vec2 low, Vec2 high, const Colour& bottom, const Colour& top) {
    Vec2 corners[] = {low, {low.x, high.y}, high, {high.x, low.y}};
    Colour colours[] = {bottom, top, top, bottom};
    Shape(mesh, corners, colours);
}

void VaelUiDraw::Tri(GraphicMesh& mesh, Vec2 a, Vec2 b, Vec2 c, const Colour& colour) {
    Vec2 corners[] = {a, b, c};
    Shape(mesh, corners, {&colour, 1});
}

void VaelUiDraw::Disc(GraphicMesh& mesh, Vec2 centre, float radius, const Colour& inner,
                      const Colour& outer) {
    if (radius <= 0) return;
    int steps = StepsRound(mesh, radius);
    float soft = std::min(mesh.pixel / 2, radius);
    uint32_t first = mesh.Count();
    mesh.AddVertex(centre, inner);
    for (int i = 0; i < steps; i++) {
        Vec2 way = Clock(360 * float(i) / float(steps));
        mesh.AddVertex(centre + way * (radius - soft), outer);
        mesh.AddVertex(centre + way * (radius + soft), outer.WithAlpha(0));
    }
    for (uint32_t i = 0; i < uint32_t(steps); i++) {
        uint32_t here = first + 1 + 2 * i, next = first + 1 + 2 * ((i + 1) % uint32_t(steps));
        mesh.AddTriangle(first, here, next);
        mesh.AddTriangle(here, here + 1, next + 1);
        mesh.AddTriangle(here, next + 1, next);
    }
}

void VaelUiDraw::Arc(GraphicMesh& mesh, Vec2 centre, float radius, float width, float from, float to,
                     const Colour& colour, bool caps) {
    int steps = StepsRound(mesh, radius + width / 2, to - from);
    float soft = std::min(mesh.pixel, width) / 2, half = width / 2;
    const std::pair<float, float> across[] = {{radius - half - soft, 0},
                                              {radius - half + soft, colour.a},
                                              {radius + half - soft, colour.a},
                                              {radius + half + soft, 0}};
    for (int i = 0; i <= steps; i++) {
        Vec2 way = Clock(from + (to - from) * float(i) / float(steps));
        for (auto [distance, alpha] : across)
            mesh.AddVertex(centre + way * distance, colour.WithAlpha(alpha));
        if (i == 0) continue;
        for (uint32_t here = mesh.Count() - 4, last = here - 4; here < mesh.Count() - 1; here++, last++) {
            mesh.AddTriangle(last, here, here + 1);
            mesh.AddTriangle(last, here + 1, last + 1);
        }
    }
    if (!caps) return;
    for (float end : {from, to}) Disc(mesh, centre + Clock(end) * radius, half, colour);
}

void VaelUiDraw::Bar(GraphicMesh& mesh, Vec2 a, Vec2 b, float width, const Colour& atA, const Colour& atB) {
    if (Distance(a, b) < ShortestLine) return;
    float full = std::max(width, mesh.pixel), share = width / full; // thinner lines get fainter instead
    Vec2 aside = Normal(a, b) * full / 2.0f;
    Vec2 corners[] = {a - aside, a + aside, b + aside, b - aside};
    Colour start = atA.WithAlpha(atA.a * share), end = atB.WithAlpha(atB.a * share);
    Colour colours[] = {start, start, end, end};
    Shape(mesh, corners, colours);
}

void VaelUiDraw::Line(GraphicMesh& mesh, Vec2 a, Vec2 b, float width, const Colour& colour) {
    if (Distance(a, b) < ShortestLine) return;
    Bar(mesh, a, b, width, colour, colour);
    Disc(mesh, a, width / 2, colour);
    Disc(mesh, b, width / 2, colour);
}

void VaelUiDraw::Pill(GraphicMesh& mesh, Vec2 low, Vec2 high, const Colour& bottom, const Colour& top) {
    float radius = std::min(high.x - low.x, high.y - low.y) / 2, middle = (low.x + high.x) / 2;
    if (radius <= 0) return;
    if (high.y - low.y > 2 * radius)
        Box(mesh, {low.x, low.y + radius}, {high.x, high.y - radius}, bottom, top);
    Disc(mesh, {middle, low.y + radius}, radius, bottom);
    Disc(mesh, {middle, high.y - radius}, radius, top);
}

void VaelUiDraw::Polyline(GraphicMesh& mesh, std::span<const Vec2> points, float width, const Colour& colour,
                          bool closed) {
    for (size_t i = 1; i < points.size(); i++) Bar(mesh, points[i - 1], points[i], width, colour, colour);
    if (closed) Bar(mesh, points.back(), points.front(), width, colour, colour);
    auto joints = closed || points.size() < 2 ? points : points.subspan(1, points.size() - 2);
    for (Vec2 joint : joints) Disc(mesh, joint, width / 2, colour);
}

std::array<Vec2, 6> VaelUiDraw::Hexagon(Vec2 centre, float radius, float turn) {
    std::array<Vec2, 6> corners;
    for (size_t i = 0; i < 6; i++) corners[i] = centre + radius * Clock(-60 * float(i) - turn);
    return corners;
}

void VaelUiDraw::Drawing(GraphicMesh& mesh, const char* drawing, Vec2 centre, float unit, float width,
                         const Colour& colour) {
    std::vector<float> numbers;
    for (const char* next = drawing; *next;) {
        char what = *next++;
        numbers.clear();
        for (char* end; *next; next = end) {
            auto number = std::strtof(next, &end);
            if (end == next) break;
            numbers.push_back(number);
        }
        while (*next == ' ') next++;
        auto at = [&](size_t i) { return centre + Vec2(numbers[i], numbers[i + 1]) * unit; };
        std::vector<Vec2> points;
        for (size_t i = 0; i + 1 < numbers.size(); i += 2) points.push_back(at(i));
        switch (what) {
        case 'l':
            Polyline(mesh, points, width, colour);
            break;
        case 'o':
            Polyline(mesh, points, width, colour, true);
            break;
        case 't':
            Tri(mesh, points[0], points[1], points[2], colour);
            break;
        case 'd':
            Disc(mesh, points[0], numbers[2] * unit, colour);
            break;
        case 'r':
            Arc(mesh, points[0], numbers[2] * unit, width, 0, 360, colour, false);
            break;
        case 'c':
            Arc(mesh, points[0], numbers[2] * unit, width, numbers[3], numbers[4], colour);
            break;
        case 'h':
            Polyline(mesh, Hexagon(points[0], numbers[2] * unit, numbers[3]), width, colour, true);
            break;
        case 'a': {
            Vec2 way = Normalize(points[1] - points[0]), aside(-way.y, way.x);
            float head = numbers[4] * unit;
            Line(mesh, points[0], points[1] - way * head * 0.5f, width, colour);
            Tri(mesh, points[1] + way * 6.0f * unit, points[1] + (aside * 0.7f - way) * head,
                points[1] - (aside * 0.7f + way) * head, colour);
            break;
        }
        }
    }
}
