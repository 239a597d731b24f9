#include "rules/building/PieceOverlap.h"
#include "engine/maths/Scalar.h"

#include <algorithm>

namespace {

using Module = VaelFoundationModule;
using Plan = Module::Plan;

constexpr float FootprintTouch = 0.015f, LevelTouch = 0.025f, BoxTouch = 0.035f, SpanTouch = 0.02f;
constexpr float Meeting = 0.45f;  // metres; the end of a wall or railing this near to another one meets it
constexpr float Joined = 0.06f;   // metres; catwalks whose ends are nearer to each other are joined
constexpr float Shortest = 1e-6f; // metres; shorter lines count as this long, to avoid a division by 0

float Cross2(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
Vec2 LeftOf(Vec2 way) { return Normalize(Vec2(-way.y, way.x)); }
Vec2 PlanOf(Vec3 p) { return {p.x, p.z}; }

template <class F> bool AnyEdge(std::span<const Vec2> polygon, F&& test) {
    for (size_t i = 0; i < polygon.size(); i++) {
        if (test(polygon[i], polygon[(i + 1) % polygon.size()])) return true;
    }
    return false;
}

/// A polygon of `b`, in the frame of `a`.
Plan SeenFrom(const PlacedPiece& a, const PlacedPiece& b, std::span<const Vec2> polygon) {
    Plan seen;
    for (Vec2 p : polygon) seen.push_back(PlanOf(a.ToLocal(b.ToWorld({p.x, 0, p.y}))));
    return seen;
}

Vec2 SpreadAlong(std::span<const Vec2> polygon, Vec2 axis) {
    Vec2 spread(1e30f, -1e30f);
    for (Vec2 p : polygon) spread = {std::min(spread.x, Dot(p, axis)), std::max(spread.y, Dot(p, axis))};
    return spread;
}

/// Whether the ends of a segment lie on opposite sides of a line, each farther from it than the tolerance.
bool Crosses(Vec2 from, Vec2 way, Vec2 a, Vec2 b, float tolerance) {
    float length = std::max(Length(way), Shortest), left = Cross2(way, a - from) / length,
          right = Cross2(way, b - from) / length;
    return left * right < 0 && std::abs(left) > tolerance && std::abs(right) > tolerance;
}

bool ReachesInto(std::span<const Vec2> from, std::span<const Vec2> into, float tolerance) {
    return AnyEdge(from, [&](Vec2 a, Vec2 b) {
        if (Module::InsidePolygon(into, a, tolerance)) return true;
        Vec2 middle = (a + b) * 0.5f, aside = LeftOf(b - a) * (3 * tolerance), within = middle + aside;
        if (!Module::InsidePolygon(from, within)) within = middle - aside;
        return Module::InsidePolygon(into, within, tolerance);
    });
}

float GapTo(Vec3 point, Vec3 from, Vec3 to) {
    Vec3 way = to - from;
    float t = Clamp01(Dot(point - from, way) / std::max(LengthSquared(way), 1e-6f));
    return Distance(from + way * t, point);
}

} // namespace

std::vector<PieceOverlap::Box> PieceOverlap::BoxesOf(const PlacedPiece& piece, const Box& otherwise) {
    if (!piece.module || piece.module->occupiedCenters.empty()) return {otherwise};
    std::vector<Box> boxes;
    const auto& sizes = piece.module->occupiedSizes;
    for (size_t i = 0; i < piece.module->occupiedCenters.size(); i++)
        boxes.push_back({piece.module->occupiedCenters[i], i < sizes.size() ? sizes[i] : otherwise.size});
    return boxes;
}

bool PieceOverlap::Footprints(const PlacedPiece& a, const PlacedPiece& b, float tolerance) {
    const Plan& own = a.module->Footprint();
    Plan other = SeenFrom(a, b, b.module->Footprint());
    if (a.module->Partial() || b.module->Partial()) return Polygons(own, other, tolerance);
    auto separates = [&](Vec2 from, Vec2 to) {
        Vec2 axis = LeftOf(to - from), first = SpreadAlong(own, axis), second = SpreadAlong(other, axis);
        return first.y <= second.x + tolerance || second.y <= first.x + tolerance;
    };
    return !AnyEdge(own, separates) && !AnyEdge(other, separates);
}

bool PieceOverlap::Boxes(const Box& a, Quat aTurn, const Box& b, Quat bTurn) {
    const Vec3 aAxes[] = {aTurn * Right, aTurn * Up, aTurn * Forward},
               bAxes[] = {bTurn * Right, bTurn * Up, bTurn * Forward};
    auto apart = [&](Vec3 axis) {
        if (LengthSquared(axis) < 1e-5f) return false;
        axis = Normalize(axis);
        float reach = 0;
        for (int i = 0; i < 3; i++)
            reach +=
                (std::abs(Dot(axis, aAxes[i])) * a.size[i] + std::abs(Dot(axis, bAxes[i])) * b.size[i]) / 2;
        return std::abs(Dot(b.centre - a.centre, axis)) >= reach - BoxTouch;
    };
    for (Vec3 axis : aAxes) {
        if (apart(axis)) return false;
    }
    for (Vec3 axis : bAxes) {
        if (apart(axis)) return false;
    }
    for (Vec3 first : aAxes) {
        for (Vec3 second : bAxes) {
            if (apart(Cross(first, second))) return false;
        }
    }
    return true;
}

bool PieceOverlap::MultiLevel(const PlacedPiece& a, const Box& aBox, const PlacedPiece& b, const Box& bBox) {
    auto hasPlan = [](const PlacedPiece& piece) { return piece.module && piece.module->polygon.size() > 2; };
    if (hasPlan(a) && hasPlan(b) && !Footprints(a, b, LevelTouch)) return false;
    std::vector<Box> others = BoxesOf(b, bBox);
    for (const Box& own : BoxesOf(a, aBox)) {
        for (const Box& other : others) {
            if (Boxes({a.ToWorld(own.centre), own.size}, a.rotation, {b.ToWorld(other.centre), other.size},
                      b.rotation))
                return true;
        }
    }
    return false;
}

bool PieceOverlap::BuildingPart(const PlacedPiece& part, const PlacedPiece& tile) {
    if (part.module->polygon.size() > 2) return Footprints(part, tile, FootprintTouch);
    Module box;
    Vec2 middle = PlanOf(part.module->boundsCenter), half = PlanOf(part.module->boundsSize) * 0.5f;
    box.polygon = {middle - half, middle + Vec2(half.x, -half.y), middle + half,
                   middle + Vec2(-half.x, half.y)};
    return Footprints({&box, part.position, part.rotation}, tile, FootprintTouch);
}

bool PieceOverlap::EntersConcrete(const PlacedPiece& piece, const PlacedPiece& tile) {
    if (piece.module->solidSamples.empty()) return true;
    return std::any_of(
        piece.module->solidSamples.begin(), piece.module->solidSamples.end(), [&](Vec3 sample) {
            Vec3 local = tile.ToLocal(piece.ToWorld(sample));
            return local.y > BoxTouch && tile.module->Contains(PlanOf(local), FootprintTouch) &&
                   local.y < tile.module->SurfaceHeight(PlanOf(local)) - BoxTouch;
        });
}

bool PieceOverlap::HeightSpans(const PlacedPiece& a, const PlacedPiece& b) {
    float low = Length(a.position), other = Length(b.position);
    return low < other + b.module->high - SpanTouch && other < low + a.module->high - SpanTouch;
}

bool PieceOverlap::MeetAtEnds(const PlacedPiece& a, const PlacedPiece& b) {
    auto [a0, a1] = a.module->LinearEnds();
    auto [b0, b1] = b.module->LinearEnds();
    a0 = a.ToWorld(a0);
    a1 = a.ToWorld(a1);
    b0 = b.ToWorld(b0);
    b1 = b.ToWorld(b1);
    auto [aNear, aFar] = std::minmax({GapTo(a0, b0, b1), GapTo(a1, b0, b1)});
    auto [bNear, bFar] = std::minmax({GapTo(b0, a0, a1), GapTo(b1, a0, a1)});
    bool along = (aFar < Meeting && Distance(a0, a1) > Meeting) || // both ends touch: they lie side by side
                 (bFar < Meeting && Distance(b0, b1) > Meeting);
    return !along && std::min(aNear, bNear) < Meeting;
}

bool PieceOverlap::Catwalks(const PlacedPiece& a, const PlacedPiece& b) {
    auto outward = [](const PlacedPiece& piece, size_t port) {
        Vec2 way = piece.module->portDirections[port];
        return piece.rotation * Vec3(way.x, 0, way.y);
    };
    for (size_t i = 0; i < a.module->ports.size(); i++) {
        for (size_t k = 0; k < b.module->ports.size(); k++) {
            if (Distance(a.ToWorld(a.module->ports[i]), b.ToWorld(b.module->ports[k])) < Joined &&
                Dot(outward(a, i), outward(b, k)) < -0.9f)
                return false;
        }
    }
    auto middle = [](const PlacedPiece& piece) { return piece.module->boundsCenter.y; };
    float aHalf = a.module->boundsSize.y / 2, bHalf = b.module->boundsSize.y / 2,
          rise = a.ToLocal(b.position).y;
    float top = std::min(middle(a) + aHalf, rise + middle(b) + bHalf),
          bottom = std::max(middle(a) - aHalf, rise + middle(b) - bHalf);
    if (top - bottom < 0.05f) return false;
    const Plan &own = a.module->catwalkOutline, &other = b.module->catwalkOutline;
    if (own.size() < 3 || other.size() < 3) return true;
    return Polygons(own, SeenFrom(a, b, other), 0.05f);
}

bool PieceOverlap::CatwalkHolds(const PlacedPiece& catwalk, Vec3 point) {
    const Module& module = *catwalk.module;
    Vec3 local = catwalk.ToLocal(point);
    return module.catwalkOutline.size() > 2 &&
           std::abs(local.y - module.boundsCenter.y) < module.boundsSize.y / 2 + 1 &&
           Module::InsidePolygon(module.catwalkOutline, PlanOf(local));
}

bool PieceOverlap::Polygons(std::span<const Vec2> a, std::span<const Vec2> b, float tolerance) {
    bool crossed = AnyEdge(a, [&](Vec2 a0, Vec2 a1) {
        return AnyEdge(b, [&](Vec2 b0, Vec2 b1) {
            return Crosses(a0, a1 - a0, b0, b1, tolerance) && Crosses(b0, b1 - b0, a0, a1, tolerance);
        });
    });
    return crossed || ReachesInto(a, b, tolerance) || ReachesInto(b, a, tolerance);
}
