#include "rules/tools/VaelToolFootprint.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"
#include <algorithm>
#include <limits>

namespace {

constexpr float LargestCorner = 0.025f; ///< metres; the largest radius of a head's rounded corners
constexpr float CornerShare = 0.12f; ///< the corners' radius on small heads, as a share of the shorter side
constexpr float DegreesPerHull = 10; ///< the most by which the head turns within one `Hull`
constexpr float LeastCorner = 1e-4f; ///< metres; corners of a hull that stand out less are left out

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

/// The four corners of a rectangle turned by an angle in radians.
void Corners(Vec2* out, Vec2 centre, float angle, Vec2 halfSize) {
    float c = float(exact::Cos(angle)), s = float(exact::Sin(angle));
    Vec2 along = Vec2(c, s) * halfSize.x, across = Vec2(-s, c) * halfSize.y;
    out[0] = centre - along - across;
    out[1] = centre + along - across;
    out[2] = centre + along + across;
    out[3] = centre - along + across;
}

} // namespace

/// The convex hull of eight points: first the lower side from left to right, then the upper one back.
VaelToolFootprint::Hull VaelToolFootprint::HullAround(Vec2 (&points)[8]) {
    std::sort(points, points + 8, [](Vec2 a, Vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
    Vec2 chain[17];
    int count = 0;
    auto append = [&](Vec2 point, int keep) {
        while (count > keep && Cross(chain[count - 1] - chain[count - 2], point - chain[count - 1]) <= 0)
            count--;
        chain[count++] = point;
    };
    for (Vec2 point : points) append(point, 1);
    int lower = count;
    for (int i = 6; i >= 0; i--) append(points[i], lower);

    // The sides of a head that moves straight ahead lie almost in one line, so this leaves out flat corners.
    int corners = 1;
    for (int i = 1; i < count - 1; i++) { // the last point repeats the first
        Vec2 before = chain[i] - chain[corners - 1], after = chain[i + 1] - chain[i];
        bool flat = Dot(before, after) > 0 && Cross(before, after) <= LeastCorner * Length(before + after);
        if (!flat && corners < int(std::size(Hull().edges))) chain[corners++] = chain[i];
    }
    chain[corners] = chain[0];

    Hull hull;
    hull.count = corners;
    for (int i = 0; i < hull.count; i++) {
        Vec2 side = chain[i + 1] - chain[i];
        float length = Length(side);
        side /= length;
        hull.edges[i] = {chain[i], side, Vec2(side.y, -side.x), length};
    }
    return hull;
}

VaelToolFootprint::VaelToolFootprint(Vec3 from, Vec3 to, Vec3 fromRight, Vec3 toRight, float width,
                                     float depth, float vaelRadius)
    : VaelToolFootprint(from, to, fromRight, toRight, Vec2(width, depth) / 2.0f - CornerRadius(width, depth),
                        CornerRadius(width, depth), vaelRadius) {}

VaelToolFootprint VaelToolFootprint::Round(Vec3 from, Vec3 to, float reach, float vaelRadius) {
    constexpr float Core = 0.001f; // metres; half the width of the hull, which can't be 0
    return VaelToolFootprint(from, to, Vec3(0), Vec3(0), Vec2(Core), reach - Core, vaelRadius);
}

/// `halfSize` reaches from the head's middle to the centre of a rounded corner.
VaelToolFootprint::VaelToolFootprint(Vec3 from, Vec3 to, Vec3 fromRight, Vec3 toRight, Vec2 halfSize,
                                     float corner, float vaelRadius)
    : origin(Normalize(from + to)), radius(vaelRadius), corner(corner) {
    x = Normalize(ProjectOnPlane(toRight, origin));
    if (LengthSquared(x) < 0.5f) x = Normalize(Cross(origin, std::abs(origin.y) < 0.9f ? Up : Right));
    y = Normalize(Cross(x, origin));

    Vec2 start = Project(from), end = Project(to);
    auto angle = [&](Vec3 side) { return float(exact::Atan2(Dot(side, y), Dot(side, x))); };
    float startAngle = angle(fromRight);
    float turn = WrapDegrees((angle(toRight) - startAngle) * RadiansToDegrees);

    int count = std::max(1, int(std::ceil(std::abs(turn) / DegreesPerHull - 1e-3f)));
    for (int i = 0; i < count; i++) {
        Vec2 corners[8];
        for (int side = 0; side < 2; side++) {
            float t = float(i + side) / float(count);
            Corners(corners + side * 4, Lerp(start, end, t), startAngle + turn * DegreesToRadians * t,
                    halfSize);
        }
        hulls.push_back(HullAround(corners));
    }
}

float VaelToolFootprint::CornerRadius(float width, float depth) {
    return std::min(LargestCorner, CornerShare * std::min(width, depth));
}

Vec2 VaelToolFootprint::BoundaryPoint(float width, float depth, int index, int segmentsPerCorner,
                                      Vec2& outward) {
    int quarter = index / segmentsPerCorner;
    float along = float(index % segmentsPerCorner) / float(segmentsPerCorner - 1);
    float angle = (along + float(quarter)) * Pi / 2;
    outward = {std::cos(angle), std::sin(angle)};
    float radius = CornerRadius(width, depth);
    Vec2 centre = Vec2(width, depth) / 2.0f - radius;
    if (quarter == 1 || quarter == 2) centre.x = -centre.x;
    if (quarter >= 2) centre.y = -centre.y;
    return centre + outward * radius;
}

float VaelToolFootprint::Reach() const {
    float farthest = 0;
    for (const Hull& hull : hulls) {
        for (int k = 0; k < hull.count; k++) farthest = std::max(farthest, Length(hull.edges[k].from));
    }
    return farthest + corner;
}

float VaelToolFootprint::SignedDistance(Vec2 point) const {
    constexpr float Far = std::numeric_limits<float>::max();
    float nearest = Far;
    for (const Hull& hull : hulls) {
        float beyond = -Far, squared = Far;
        for (int k = 0; k < hull.count; k++) {
            const Edge& edge = hull.edges[k];
            float out = Dot(point - edge.from, edge.normal), along = Dot(point - edge.from, edge.side);
            float past = std::max({-along, along - edge.length, 0.0f});
            beyond = std::max(beyond, out);
            squared = std::min(squared, out * out + past * past);
        }
        nearest = std::min(nearest, (beyond <= 0 ? beyond : std::sqrt(squared)) - corner);
    }
    return nearest;
}
