#include "ui/graphics/VaelPolygonGraphic.h"
#include "engine/maths/Scalar.h"

namespace {

using Points = std::vector<Vec2>;
constexpr float LeastProgress = 0.002f; // smaller changes of `progress` aren't drawn: nobody would see them

Points Scaled(Points points, Vec2 centre, float by) {
    for (Vec2& point : points) point = centre + (point - centre) * by;
    return points;
}

/// Adds a closed band between two loops that have the same number of points.
void Strip(GraphicMesh& mesh, const Points& a, const Points& b, const Colour& atA, const Colour& atB) {
    uint32_t first = mesh.Count(), count = uint32_t(a.size());
    for (size_t i = 0; i < count; i++) {
        mesh.AddVertex(a[i], atA);
        mesh.AddVertex(b[i], atB);
    }
    for (uint32_t i = 0; i < count; i++) {
        uint32_t here = first + 2 * i, next = first + 2 * ((i + 1) % count);
        mesh.AddTriangle(here, next, here + 1);
        mesh.AddTriangle(next, next + 1, here + 1);
    }
}

void Fan(GraphicMesh& mesh, const Points& points, const Colour& colour) {
    uint32_t first = mesh.Count();
    for (Vec2 point : points) mesh.AddVertex(point, colour);
    for (uint32_t i = 2; i < points.size(); i++) mesh.AddTriangle(first, first + i - 1, first + i);
}

/// Returns the part of a shape below a height.
Points Below(const Points& points, float y) {
    Points part;
    for (size_t i = 0; i < points.size(); i++) {
        Vec2 from = points[i], to = points[(i + 1) % points.size()];
        if (from.y <= y) part.push_back(from);
        if ((from.y <= y) != (to.y <= y))
            part.push_back(from + (to - from) * Clamp01((y - from.y) / (to.y - from.y)));
    }
    return part;
}

} // namespace

void VaelPolygonGraphic::SetPoints(Points corners) {
    if (points == corners) return;
    points = std::move(corners);
    Redraw();
}

void VaelPolygonGraphic::Set(const Colour& newFill, const Colour& newRim, float width,
                             const Colour& newRising, float share) {
    if (fill == newFill && rim == newRim && Approximately(rimWidth, width) && rising == newRising &&
        std::abs(share - progress) < LeastProgress)
        return;
    fill = newFill;
    rim = newRim;
    rising = newRising;
    rimWidth = width;
    progress = share;
    Redraw();
}

void VaelPolygonGraphic::Fill(GraphicMesh& mesh) {
    if (points.size() < 3) return;
    Points outer = points;
    Vec2 centre(0);
    for (Vec2& corner : outer) {
        corner += Rect().Centre();
        centre += corner / float(points.size());
    }
    float radius = 0;
    for (Vec2 corner : outer) radius += Distance(corner, centre) / float(points.size());
    if (radius < 0.001f) return;

    Points inner = Scaled(outer, centre, Clamp01(1 - rimWidth / radius));
    Strip(mesh, Scaled(outer, centre, 1 + mesh.pixel / radius), outer, rim.WithAlpha(0), rim);
    if (rimWidth > 0.01f) Strip(mesh, outer, inner, rim, rim);
    Fan(mesh, inner, fill);
    if (progress <= 0.001f) return;
    auto [low, high] = std::ranges::minmax(inner, {}, [](Vec2 p) { return p.y; });
    Fan(mesh, Below(inner, Lerp(low.y, high.y, progress)), rising);
}
