#include "content/kit/Contour.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace {

constexpr float Fine = 0.0003f;
// How far the straight lines that replace an arc may be off it, in metres. `ArcSteps` adds a share of the
// arc's radius.
constinit thread_local float allowance = Fine;

Vec2 RightOf(Vec2 way) { return {way.y, -way.x}; }
float Cross2(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// Adds a rounded corner between two straight lines, or, without a radius, a sharp one: two points in one
// place, each facing like one of the lines.
void AddCorner(std::vector<Contour::Point>& points, Vec2 before, Vec2 at, Vec2 after, float round) {
    Vec2 in = Normalize(at - before), on = Normalize(after - at);
    // Positive at outer corners.
    float turn = float(exact::Atan2(double(Cross2(in, on)), double(Dot(in, on))));
    if (std::abs(turn) < 1e-3f) return points.push_back({at, RightOf(in)});
    float tangent = float(exact::Tan(std::abs(double(turn)) / 2));
    float cut = round * tangent; // from the corner to the arc's ends
    cut = std::min({cut, Distance(before, at) / 2, Distance(at, after) / 2});
    round = cut / tangent;
    if (round < 1e-5f) {
        points.push_back({at, RightOf(in)});
        points.push_back({at, RightOf(on)});
        return;
    }
    float side = turn > 0 ? 1.0f : -1.0f;
    Vec2 centre = at - in * cut - RightOf(in) * (round * side);
    int steps = std::max(allowance > Fine ? 1 : 2, ArcSteps(round, std::abs(turn) * RadiansToDegrees));
    for (int i = 0; i <= steps; i++) {
        double angle = double(turn) * i / steps;
        float c = float(exact::Cos(angle)), s = float(exact::Sin(angle));
        Vec2 start = RightOf(in), out(start.x * c - start.y * s, start.x * s + start.y * c);
        bool ridge = turn > 0 && i > 0 && i < steps;
        points.push_back({centre + out * (round * side), out, ridge ? EdgeOf(round) : 0});
    }
}

} // namespace

Coarse::Coarse(float metres) : before(std::exchange(allowance, metres)) {}
Coarse::~Coarse() { allowance = before; }

std::vector<Vec2> Offset(std::span<const Vec2> plan, std::span<const float> out) {
    std::vector<Vec2> moved;
    size_t count = plan.size();
    for (size_t i = 0; i < count; i++) {
        size_t before = (i + count - 1) % count;
        Vec2 in = Normalize(plan[i] - plan[before]), on = Normalize(plan[(i + 1) % count] - plan[i]);
        // The point where the two moved sides meet.
        Vec2 from = plan[i] + RightOf(in) * out[before], to = plan[i] + RightOf(on) * out[i];
        float turn = Cross2(in, on);
        moved.push_back(std::abs(turn) < 1e-4f ? to : from + in * (Cross2(to - from, on) / turn));
    }
    return moved;
}

float EdgeOf(float radius) { return std::min(0.005f / std::max(radius, 0.001f), 1.0f); }

int ArcSteps(float radius, float degrees) {
    float sag = allowance + 0.002f * radius; // how far a step may be inside the arc, in metres
    float half =
        float(exact::Acos(std::max(1 - double(sag / std::max(radius, sag)), 0.0))) * RadiansToDegrees;
    return std::max(
        1, int(std::ceil(degrees / std::clamp(half * 2, 4.0f, allowance > Fine ? 90.0f : 45.0f) - 0.01f)));
}

Contour Contour::Outline(std::span<const Corner> corners) {
    Contour line;
    for (size_t i = 0, count = corners.size(); i < count; i++) {
        const Corner &before = corners[(i + count - 1) % count], &at = corners[i],
                     &after = corners[(i + 1) % count];
        AddCorner(line.points, {before.x, before.y}, {at.x, at.y}, {after.x, after.y}, at.round);
    }
    return line;
}

Contour Contour::Profile(std::span<const Corner> corners) {
    Contour line;
    auto place = [&](size_t i) { return Vec2(corners[i].x, corners[i].y); };
    size_t last = corners.size() - 1;
    line.points.push_back({place(0), RightOf(Normalize(place(1) - place(0)))});
    for (size_t i = 1; i < last; i++)
        AddCorner(line.points, place(i - 1), place(i), place(i + 1), corners[i].round);
    line.points.push_back({place(last), RightOf(Normalize(place(last) - place(last - 1)))});
    return line;
}

Contour Contour::Rectangle(Vec2 size, float round) {
    Vec2 h = size / 2.0f;
    return Outline({{-h.x, -h.y, round}, {h.x, -h.y, round}, {h.x, h.y, round}, {-h.x, h.y, round}});
}

Contour Contour::Circle(float radius) {
    Contour line;
    int steps = std::max(6, ArcSteps(radius, 360));
    for (int i = 0; i < steps; i++) {
        double angle = 2 * double(Pi) * i / steps;
        Vec2 out(float(exact::Cos(angle)), float(exact::Sin(angle)));
        line.points.push_back({out * radius, out});
    }
    return line;
}

Contour Contour::Hexagon(float across, float round) {
    float radius = across / std::sqrt(3.0f), half = radius / 2, side = across / 2;
    return Outline({{radius, 0, round},
                    {half, side, round},
                    {-half, side, round},
                    {-radius, 0, round},
                    {-half, -side, round},
                    {half, -side, round}});
}

Contour Contour::Moved(Vec2 by) const {
    Contour line = *this;
    for (Point& point : line.points) point.at += by;
    return line;
}

Contour Contour::Grown(float by) const {
    Contour line = *this;
    for (Point& point : line.points) point.at += point.out * by;
    return line;
}

Contour Contour::Hole() const {
    Contour line = *this;
    std::reverse(line.points.begin(), line.points.end());
    for (Point& point : line.points) point.out = -point.out;
    return line;
}

// ---- triangles

namespace {

bool Inside(Vec2 a, Vec2 b, Vec2 c, Vec2 p) {
    return Cross2(b - a, p - a) >= 0 && Cross2(c - b, p - b) >= 0 && Cross2(a - c, p - c) >= 0;
}

// Joins a hole to the outline round it, so that one line surrounds the solid: it runs from the outline to the
// hole's rightmost point, round the hole, and back.
void Bridge(std::vector<uint32_t>& ring, std::vector<uint32_t> hole, const std::vector<Vec2>& points) {
    auto rightmost = std::max_element(hole.begin(), hole.end(),
                                      [&](uint32_t a, uint32_t b) { return points[a].x < points[b].x; });
    std::rotate(hole.begin(), rightmost, hole.end());
    Vec2 from = points[hole[0]];
    auto crosses = [&](Vec2 to, const std::vector<uint32_t>& line) {
        for (size_t i = 0; i < line.size(); i++) {
            Vec2 a = points[line[i]], b = points[line[(i + 1) % line.size()]];
            if (a == to || b == to || a == from || b == from) continue;
            if (Cross2(to - from, a - from) * Cross2(to - from, b - from) < 0 &&
                Cross2(b - a, from - a) * Cross2(b - a, to - a) < 0)
                return true;
        }
        return false;
    };
    size_t best = 0;
    float nearest = 1e30f;
    for (size_t i = 0; i < ring.size(); i++) {
        Vec2 to = points[ring[i]];
        float distance = Distance(from, to);
        if (to.x < from.x || distance >= nearest || crosses(to, ring) || crosses(to, hole)) continue;
        // A point that already has a bridge is in the ring more than once, and only one of its entries faces
        // this hole.
        Vec2 before = points[ring[(i + ring.size() - 1) % ring.size()]],
             after = points[ring[(i + 1) % ring.size()]];
        bool convex = Cross2(to - before, after - to) >= 0;
        bool left = Cross2(to - before, from - before) >= 0, leftToo = Cross2(after - to, from - to) >= 0;
        if (convex ? !(left && leftToo) : !(left || leftToo)) continue;
        best = i;
        nearest = distance;
    }
    std::vector<uint32_t> inserted(hole.begin(), hole.end());
    inserted.push_back(hole[0]);
    inserted.push_back(ring[best]);
    ring.insert(ring.begin() + ptrdiff_t(best) + 1, inserted.begin(), inserted.end());
}

} // namespace

std::vector<uint32_t> Triangulate(std::span<const std::vector<Vec2>> outlines) {
    std::vector<Vec2> points;
    std::vector<uint32_t> ring;
    std::vector<std::vector<uint32_t>> holes;
    for (const auto& outline : outlines) {
        std::vector<uint32_t> indices(outline.size());
        std::iota(indices.begin(), indices.end(), uint32_t(points.size()));
        points.insert(points.end(), outline.begin(), outline.end());
        if (ring.empty())
            ring = std::move(indices);
        else
            holes.push_back(std::move(indices));
    }
    auto right = [&](const std::vector<uint32_t>& hole) {
        float x = -1e30f;
        for (uint32_t i : hole) x = std::max(x, points[i].x);
        return x;
    };
    std::stable_sort(holes.begin(), holes.end(), [&](auto& a, auto& b) { return right(a) > right(b); });
    for (auto& hole : holes) Bridge(ring, std::move(hole), points);

    std::vector<uint32_t> triangles;
    while (ring.size() > 2) {
        // Cut off the corner that gives the best-shaped triangle first: long thin ones shade badly.
        size_t best = ring.size();
        float quality = -1;
        for (size_t i = 0; i < ring.size(); i++) {
            uint32_t ia = ring[(i + ring.size() - 1) % ring.size()], ib = ring[i],
                     ic = ring[(i + 1) % ring.size()];
            Vec2 a = points[ia], b = points[ib], c = points[ic];
            float area = Cross2(b - a, c - b);
            if (area < 0) continue;
            float longest = std::max({Distance(a, b), Distance(b, c), Distance(c, a)});
            float shape = area / std::max(longest * longest, 1e-12f);
            if (shape <= quality) continue;
            bool free = std::none_of(ring.begin(), ring.end(), [&](uint32_t other) {
                Vec2 p = points[other];
                return p != a && p != b && p != c && Inside(a, b, c, p);
            });
            if (free) {
                best = i;
                quality = shape;
            }
        }
        if (best == ring.size()) break; // the outline crosses itself
        triangles.insert(triangles.end(), {ring[(best + ring.size() - 1) % ring.size()], ring[best],
                                           ring[(best + 1) % ring.size()]});
        ring.erase(ring.begin() + ptrdiff_t(best));
    }
    return triangles;
}
