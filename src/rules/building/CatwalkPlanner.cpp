#include "rules/building/CatwalkPlanner.h"
#include "engine/maths/Scalar.h"
#include "rules/building/FreePlanner.h"
#include "rules/building/KitSizes.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;

constexpr float Joined = 0.06f, SameWidth = 0.05f;
// A piece joins a catwalk whose origin is within `Range` metres of the aim, at an end that is at most about
// `Reach` metres from the aim.
constexpr float Range = 30, Reach = 1.8f;
constexpr float HalfSupport = kit_size::CatwalkSupportDepth / 2;

StructurePlan Start(int kind) {
    return {.kind = kind,
            .snapped = true,
            .free = true,
            .hint = {},
            .module = BuildCatalogue::Find(kind)->module};
}

Vec3 Outward(const BuiltPiece& piece, size_t port) {
    Vec2 way = piece.module->portDirections[port];
    return piece.rotation * Vec3(way.x, 0, way.y);
}

/// Rounds a place to steps, and keeps a piece between two borders. Returns their middle if there is no room.
float StepBetween(float at, float low, float high, float half) {
    if (low + half > high - half) return (low + high) / 2;
    return Clamp(RoundHalfEven(at / FreePlanner::Step) * FreePlanner::Step, low + half, high - half);
}

} // namespace

std::vector<CatwalkPlanner::End> CatwalkPlanner::OpenEnds(Vec3 around, float range) const {
    std::vector<End> ends, open;
    for (const BuiltPiece& piece : base.pieces) {
        if (!piece.module || piece.module->shape != Shape::Catwalk ||
            Distance(piece.position, around) > range)
            continue;
        for (size_t i = 0; i < piece.module->ports.size(); i++)
            ends.push_back({piece.id, piece.Placed().ToWorld(piece.module->ports[i]), Outward(piece, i),
                            piece.module->portWidths[i]});
    }
    for (const End& end : ends) {
        bool joined = std::any_of(ends.begin(), ends.end(), [&](const End& other) {
            return other.id != end.id && Distance(other.point, end.point) < Joined &&
                   Dot(other.outward, end.outward) < -0.9f;
        });
        if (!joined) open.push_back(end);
    }
    return open;
}

std::optional<StructurePlan> CatwalkPlanner::Plan(int kind, Vec3 aim, StructureId target, int turn) const {
    const Module& piece = *BuildCatalogue::Find(kind)->module;
    const BuiltPiece* aimed = base.Find(target);
    const Module* on = aimed ? aimed->module.get() : nullptr;
    if (piece.CatwalkSupport()) {
        if (!on || !on->catwalkDeck) return {};
        return SupportBelow(kind, *aimed, aim, turn);
    }
    if (auto joined = Join(kind, aim, target, turn)) return joined;
    if (piece.catwalkDeck && on && on->CatwalkSupport()) return RestOn(kind, *aimed, aim, turn);
    return {};
}

std::optional<StructurePlan> CatwalkPlanner::SupportBelow(int kind, const BuiltPiece& deck, Vec3 aim,
                                                          int turn) const {
    StructurePlan plan = Start(kind);
    Quat spin = AxisTurn(Up, turn & 1 ? 90.0f : 0.0f);
    Vec3 half = spin * Vec3(plan.module->supportWidth / 2, 0, HalfSupport),
         local = deck.Placed().ToLocal(aim);
    Vec2 low(1e30f), high(-1e30f);
    for (Vec2 p : deck.module->catwalkOutline) {
        low = glm::min(low, p);
        high = glm::max(high, p);
    }
    Vec2 at(StepBetween(local.x, low.x, high.x, std::abs(half.x)),
            StepBetween(local.z, low.y, high.y, std::abs(half.z)));
    if (!Module::InsidePolygon(deck.module->catwalkOutline, at)) return {};
    plan.position = deck.Placed().ToWorld({at.x, -plan.module->supportLevel, at.y});
    plan.rotation = deck.rotation * spin;
    plan.hint = VaelLoc::F("Under the {0}", FreePlanner::NameOf(deck.kind));
    return plan;
}

StructurePlan CatwalkPlanner::RestOn(int kind, const BuiltPiece& support, Vec3 aim, int turn) const {
    StructurePlan plan = Start(kind);
    float side = support.Placed().ToLocal(aim).z < 0 ? -1.0f : 1.0f;
    Quat spin = AxisTurn(Up, 90 * float(turn));
    float nearest = 1e30f; // the catwalk's edge that lies on the support
    for (Vec2 p : plan.module->catwalkOutline)
        nearest = std::min(nearest, side * (spin * Vec3(p.x, 0, p.y)).z);
    plan.position =
        support.Placed().ToWorld({0, support.module->supportLevel, side * (-HalfSupport - nearest)});
    plan.rotation = support.rotation * spin;
    plan.hint = VaelLoc::F("Resting on the {0}", FreePlanner::NameOf(support.kind));
    return plan;
}

std::optional<StructurePlan> CatwalkPlanner::Join(int kind, Vec3 aim, StructureId target, int turn) const {
    StructurePlan plan = Start(kind);
    const Module& piece = *plan.module;
    auto fits = [](float a, float b) { return std::abs(a - b) < SameWidth; };
    Vec3 up = Normalize(aim);
    std::optional<End> chosen;
    float best = 1e30f;
    for (const End& end : OpenEnds(aim, Range)) {
        if (std::none_of(piece.portWidths.begin(), piece.portWidths.end(),
                         [&](float width) { return fits(width, end.width); }))
            continue;
        // The aim may be anywhere along the width of the end.
        Vec3 across = Normalize(Cross(up, end.outward)), offset = ProjectOnPlane(aim - end.point, up);
        offset -= across * Clamp(Dot(across, offset), -end.width / 2, end.width / 2);
        float distance = Length(offset) - (end.id == target ? 0.5f : 0.0f);
        if (distance < Reach && distance < best) {
            best = distance;
            chosen = end;
        }
    }
    if (!chosen) return {};
    const BuiltPiece& other = *base.Find(chosen->id);
    Vec3 out = Inverse(other.rotation) * chosen->outward;

    struct Way {
        float score;
        Vec3 position;
        Quat rotation;
    };
    std::vector<Way> ways;
    for (size_t port = 0; port < piece.ports.size(); port++) {
        if (!fits(piece.portWidths[port], chosen->width)) continue;
        Vec2 own = piece.portDirections[port];
        Quat rotation =
            other.rotation * AxisTurn(Up, SignedAngle({own.x, 0, own.y}, {-out.x, 0, -out.z}, Up));
        Vec3 position = chosen->point - rotation * piece.ports[port];
        Vec3 bottom = position + rotation * (piece.boundsCenter - Vec3(0, piece.boundsSize.y / 2, 0));
        float score = Distance(position + rotation * piece.boundsCenter, aim);
        if (Dot(up, ground.point(Normalize(bottom)) - bottom) > 0.5f) score += 100; // in the ground
        ways.push_back({score, position, rotation});
    }
    if (ways.empty()) return {};
    std::stable_sort(ways.begin(), ways.end(), [](const Way& a, const Way& b) { return a.score < b.score; });
    const Way& way = ways[size_t(FloorMod(turn, int(ways.size())))];
    plan.position = way.position;
    plan.rotation = way.rotation;
    plan.hint = VaelLoc::F("Joins the {0}", FreePlanner::NameOf(other.kind));
    return plan;
}
