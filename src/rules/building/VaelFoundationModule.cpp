#include "rules/building/VaelFoundationModule.h"
#include "engine/maths/Scalar.h"

namespace {
float Across(Vec2 way, Vec2 to) { return to.y * way.x - to.x * way.y; }
Vec2 PlanOf(Vec3 point) { return {point.x, point.z}; }
constexpr float Level = 0.01f, InLine = 0.0001f;
} // namespace

int VaelFoundationModule::LinearFamily() const {
    if (shape == Shape::Wall) return 1;
    return shape == Shape::Post || shape == Shape::Span || shape == Shape::EdgeRail ? 2 : 0;
}

std::pair<Vec3, Vec3> VaelFoundationModule::LinearEnds() const {
    switch (shape) {
    case Shape::Span:
        return {Vec3(0), {0, high, -spanLength}}; // runs backwards from its origin
    case Shape::EdgeRail:
        return {Vec3(0), {0, high, spanLength}};
    case Shape::Wall:
        return {{-spanLength / 2, 0, 0}, {spanLength / 2, 0, 0}};
    default:
        return {Vec3(0), Vec3(0)};
    }
}

float VaelFoundationModule::Plane(Vec3 a, Vec3 b, Vec3 c, Vec2 at) const {
    Vec3 normal = Cross(b - a, c - a);
    if (std::abs(normal.y) < InLine) return high;
    return a.y - (normal.x * (at.x - a.x) + normal.z * (at.y - a.z)) / normal.y;
}

int VaelFoundationModule::Fold() const {
    if (surface.size() != 4) return -1;
    Vec2 first = PlanOf(surface[0]);
    if (std::abs(Across(PlanOf(surface[1]) - first, PlanOf(surface[2]) - first)) < InLine) return -1;
    if (std::abs(Plane(surface[0], surface[1], surface[2], PlanOf(surface[3])) - surface[3].y) < Level)
        return -1;
    for (size_t odd = 0; odd < 4; odd++) {
        float opposite = surface[(odd + 2) % 4].y;
        if (std::abs(surface[(odd + 1) % 4].y - opposite) < Level &&
            std::abs(surface[(odd + 3) % 4].y - opposite) < Level)
            return int(odd);
    }
    return -1;
}

float VaelFoundationModule::SurfaceHeight(Vec2 at) const {
    if (surface.size() < 3) return high;
    int odd = Fold();
    if (odd < 0) return Plane(surface[0], surface[1], surface[2], at);
    auto corner = [&](int step) { return surface[size_t(odd + step) % 4]; };
    Vec2 from = PlanOf(corner(0)), fold = PlanOf(corner(2)) - from;
    bool beside = Across(fold, at - from) * Across(fold, PlanOf(corner(1)) - from) >= 0;
    return Plane(corner(0), corner(2), corner(beside ? 1 : 3), at);
}

bool VaelFoundationModule::Contains(Vec2 at, float inset) const {
    if (Partial()) return InsidePolygon(outline, at, inset);
    if (openingHalfSize.x > 0 && std::abs(at.x) < openingHalfSize.x + inset &&
        std::abs(at.y) < openingHalfSize.y + inset)
        return false;
    if (polygon.size() < 3) return false;
    bool left = false, right = false;
    for (size_t i = 0; i < polygon.size(); i++) {
        Vec2 from = polygon[i], way = polygon[(i + 1) % polygon.size()] - from;
        float side = Across(way, at - from);
        if (std::abs(side) < Length(way) * inset - InLine) return false;
        left |= side >= InLine;
        right |= side <= -InLine;
    }
    return !(left && right);
}

bool VaelFoundationModule::InsidePolygon(std::span<const Vec2> polygon, Vec2 at, float inset) {
    bool inside = false;
    auto eachEdge = [&](auto&& call) {
        for (size_t i = 0, before = polygon.size() - 1; i < polygon.size(); before = i++)
            call(polygon[before], polygon[i]);
    };
    eachEdge([&](Vec2 from, Vec2 to) {
        if ((at.y < from.y) != (at.y < to.y) &&
            at.x < to.x + (at.y - to.y) * (from.x - to.x) / (from.y - to.y))
            inside = !inside;
    });
    if (!inside || inset <= 0) return inside;
    eachEdge([&](Vec2 from, Vec2 to) {
        Vec2 way = to - from;
        float t = Clamp01(Dot(at - from, way) / std::max(Dot(way, way), 1e-8f));
        if (Length(at - from - way * t) < inset) inside = false;
    });
    return inside;
}
