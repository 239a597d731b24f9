#include "ui/tutorial/VaelTutorialVeil.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int Rays = 128; // round a hole

using Points = std::vector<Vec2>;

/// The part of a convex shape that lies nearer to one point than to another.
Points Nearer(const Points& shape, Vec2 to, Vec2 than) {
    Vec2 way = than - to, middle = (to + than) / 2.0f;
    Points part;
    for (size_t i = 0; i < shape.size(); i++) {
        Vec2 a = shape[i], b = shape[(i + 1) % shape.size()];
        float atA = Dot(way, a - middle), atB = Dot(way, b - middle);
        if (atA <= 0) part.push_back(a);
        if (atA * atB < 0) part.push_back(Lerp(a, b, atA / (atA - atB)));
    }
    return part;
}

/// How far a shape's rim is away from a point inside, in a direction.
float ToRim(const Points& shape, Vec2 from, Vec2 way) {
    float nearest = 1e9f;
    for (size_t i = 0; i < shape.size(); i++) {
        Vec2 a = shape[i] - from, edge = shape[(i + 1) % shape.size()] - shape[i];
        float across = way.x * edge.y - way.y * edge.x;
        if (std::abs(across) < 1e-6f) continue;
        float distance = (a.x * edge.y - a.y * edge.x) / across, share = (way.y * a.x - way.x * a.y) / across;
        if (distance >= 0 && share >= -1e-4f && share <= 1.0001f) nearest = std::min(nearest, distance);
    }
    return nearest < 1e9f ? nearest : 0;
}

} // namespace

float VaelTutorialVeil::Hole::Outside(Vec2 point) const {
    float round = std::min({radius, half.x, half.y});
    Vec2 q = glm::abs(point - centre) - half + round;
    return std::min(std::max(q.x, q.y), 0.0f) + Length(glm::max(q, 0.0f)) - round;
}

void VaelTutorialVeil::SetHoles(const std::vector<Hole>& to, float newFeather) {
    bool same = std::ranges::equal(holes, to, [](const Hole& a, const Hole& b) {
        return Distance(a.centre, b.centre) < 0.1f && Distance(a.half, b.half) < 0.1f &&
               std::abs(a.radius - b.radius) < 0.01f;
    });
    if (same && feather == newFeather) return;
    holes = to, feather = newFeather;
    Redraw();
}

void VaelTutorialVeil::Fill(GraphicMesh& mesh) {
    engine::Rect rect = Rect();
    if (holes.empty())
        VaelUiDraw::Box(mesh, {rect.x, rect.y}, {rect.x + rect.width, rect.y + rect.height}, GetColour(),
                        GetColour());
    for (const Hole& hole : holes) FillRound(mesh, hole);
}

/// Each hole has the part of the screen that is nearest to it.
void VaelTutorialVeil::FillRound(GraphicMesh& mesh, const Hole& hole) const {
    engine::Rect rect = Rect();
    Vec2 low(rect.x, rect.y), high = low + Vec2(rect.width, rect.height);
    Points cell{low, {high.x, low.y}, high, {low.x, high.y}};
    for (const Hole& other : holes) {
        if (Distance(other.centre, hole.centre) > 0.01f) cell = Nearer(cell, hole.centre, other.centre);
    }
    std::vector<float> angles;
    for (int i = 0; i < Rays; i++) angles.push_back(2 * Pi * float(i) / Rays - Pi);
    for (Vec2 corner : cell) angles.push_back(std::atan2(corner.y - hole.centre.y, corner.x - hole.centre.x));
    std::ranges::sort(angles);

    uint32_t first = mesh.Count(), count = uint32_t(angles.size());
    for (float angle : angles) {
        Vec2 way(std::cos(angle), std::sin(angle));
        float inside = 0, outside = Length(hole.half) + 1;
        for (int step = 0; step < 20; step++) {
            float middle = (inside + outside) / 2;
            (hole.Outside(hole.centre + way * middle) < 0 ? inside : outside) = middle;
        }
        float rim = ToRim(cell, hole.centre, way), edge = std::min(inside, rim);
        float dark = std::min(inside + feather, rim);
        mesh.AddVertex(hole.centre + way * edge, GetColour().WithAlpha(0));
        mesh.AddVertex(hole.centre + way * dark, GetColour());
        mesh.AddVertex(hole.centre + way * rim, GetColour());
    }
    for (uint32_t i = 0; i < count; i++) {
        uint32_t here = first + 3 * i, next = first + 3 * ((i + 1) % count);
        for (uint32_t band : {0u, 1u}) {
            mesh.AddTriangle(here + band, next + band, next + band + 1);
            mesh.AddTriangle(here + band, next + band + 1, here + band + 1);
        }
    }
}
