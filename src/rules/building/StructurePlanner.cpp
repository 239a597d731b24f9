#include "rules/building/StructurePlanner.h"
#include "engine/maths/Scalar.h"
#include "rules/building/EdgeRails.h"
#include "rules/building/PieceClearance.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "services/text/VaelLoc.h"

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;

constexpr float RailReach = 4; // metres from the aim within which an edge can get a railing

std::string NameOf(int kind) { return std::string(VaelLoc::T(BuildCatalogue::Find(kind)->displayName)); }

float DistanceTo(Vec3 from, Vec3 to, Vec3 point) {
    Vec3 way = to - from;
    return Distance(from + way * Clamp01(Dot(point - from, way) / std::max(LengthSquared(way), 1e-6f)),
                    point);
}

} // namespace

std::optional<StructurePlan> StructurePlanner::Plan(const Wish& wish) const {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(wish.kind);
    if (!definition) return {};
    const Module* piece = definition->module.get();
    bool mayStandFree = FreePlanner::MayStandFree(piece);
    auto placeFreely = [&] {
        Quat rotation = grid.Upright(Normalize(wish.aim)) * AxisTurn(Up, wish.yaw);
        return FreePlanner::Place(wish.kind, wish.aim, rotation, wish.lift);
    };

    if (wish.free && (mayStandFree || (piece && piece->worldSquare))) {
        StructurePlan plan = placeFreely();
        if (piece->worldSquare) plan.cell = cells.CellAt(plan.position);
        return plan;
    }
    if (piece && piece->shape == Shape::Catwalk) {
        if (auto plan = catwalks.Plan(wish.kind, wish.aim, wish.target, wish.turn)) return plan;
        const BuiltPiece* aimed = base.Find(wish.target);
        if (aimed && aimed->module && aimed->module->Deck()) {
            StructurePlan plan = PlanMachine(wish); // catwalks may stand on any flat deck
            if (plan.support) return plan;
        }
        return placeFreely();
    }
    if (piece && piece->MultiLevel() && !wish.free && freely.OnSide(wish.target, wish.aim)) {
        StructurePlan plan = freely.Snap(wish.kind, wish.aim, wish.target, wish.turn);
        if (plan.snapped) return plan;
    }
    StructurePlan fitted = PlanFitted(wish);
    if (fitted.snapped || fitted.support) return fitted;
    if (!wish.free && (!piece || mayStandFree)) {
        std::optional<Vec3> aim = wish.aim;
        if (!piece && wish.eyes) aim = freely.SeenSide(wish.target, *wish.eyes, wish.aim);
        // The player stands inside the box round the structure, for example on a garage's pad. Its nearest
        // side may be behind them.
        if (!aim) return fitted;
        StructurePlan plan = freely.Snap(wish.kind, *aim, wish.target, wish.turn);
        if (plan.snapped && !piece) SetDown(plan, *base.Find(wish.target));
        if (plan.snapped) return plan;
    }
    return mayStandFree ? placeFreely() : fitted;
}

StructurePlan StructurePlanner::PlanFitted(const Wish& wish) const {
    const Module* piece = BuildCatalogue::Find(wish.kind)->module.get();
    if (!piece) return PlanMachine(wish);
    if (piece->BuildingPart()) return buildings.Plan(wish.kind, wish.aim, wish.target);
    if (piece->worldSquare) return cells.Plan(wish.kind, wish.aim, wish.yaw, wish.target, wish.turned);
    if (piece->shape == Shape::EdgeRail) return PlanRailing(wish.kind, wish.aim);
    return PlanMachine(wish);
}

/// Plans a machine on the ground, or a machine or catwalk on a flat deck, where the player aims.
StructurePlan StructurePlanner::PlanMachine(const Wish& wish) const {
    const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(wish.kind);
    StructurePlan plan{.kind = wish.kind,
                       .hint = std::string(VaelLoc::T("Place on clear ground")),
                       .module = definition.module};
    const BuiltPiece* deck = base.Find(wish.target);
    if (deck && deck->module && deck->module->Deck()) {
        plan.position = wish.aim;
        if (!deck->module->Flat()) {
            plan.hint = VaelLoc::T("Choose a flat foundation top");
            return plan;
        }
        Vec3 local = deck->Placed().ToLocal(wish.aim);
        local.y = deck->module->SurfaceHeight({local.x, local.z}) - definition.floorOffset;
        plan.position = deck->Placed().ToWorld(local);
        plan.rotation = deck->rotation * AxisTurn(Up, wish.yaw - (definition.module ? 0 : TurnOf(*deck)));
        plan.support = wish.target;
        plan.hint = VaelLoc::F("Supported by {0}", NameOf(deck->kind));
        return plan;
    }
    Vec3 up = Normalize(wish.aim);
    plan.position = ground.point(up);
    plan.rotation = grid.Upright(up) * AxisTurn(Up, wish.yaw);
    plan.rotation = ground.Lean(plan.Placed(), definition.halfFootprint);
    return plan;
}

/// By how many degrees a deck is turned against the grid, in quarter turns. Machines on it are turned back by
/// as much, so that they face the same way as those beside it.
float StructurePlanner::TurnOf(const BuiltPiece& deck) const {
    Vec3 ahead = Inverse(grid.Upright(Normalize(deck.position))) * (deck.rotation * Forward);
    return RoundHalfEven(std::atan2(ahead.x, ahead.z) / (Pi / 2)) * 90;
}

/// Sets a machine down beside another structure: on the deck that carries that one, or on the ground.
void StructurePlanner::SetDown(StructurePlan& machine, const BuiltPiece& neighbour) const {
    const BuiltPiece* deck = base.Find(neighbour.support);
    if (deck && deck->module && deck->module->Deck()) {
        machine.support = deck->id;
        return;
    }
    // On uneven ground, the two may lean towards each other. Then the new one goes a little farther away, to
    // the first place where it has room.
    const Vec3 beside = machine.position;
    const Vec3 away = Normalize(beside - neighbour.position);
    for (float metres : {0.0f, 0.1f, 0.2f, 0.4f, 0.6f, 0.8f, 1.0f}) {
        machine.position = ground.point(Normalize(beside + away * metres));
        machine.rotation = ground.Lean(machine.Placed(), BuildCatalogue::Find(machine.kind)->halfFootprint);
        if (ClearOfBase(base, machine)) return;
    }
}

StructurePlan StructurePlanner::PlanRailing(int kind, Vec3 aim) const {
    StructurePlan plan{.kind = kind,
                       .position = aim,
                       .rotation = FromTo(Up, Normalize(aim)),
                       .hint = std::string(VaelLoc::T("Aim near a foundation edge"))};
    const Module& railing = *BuildCatalogue::Find(kind)->module;
    auto taken = [&](const BuiltPiece& deck, Vec3 start) {
        for (const BuiltPiece& piece : base.pieces) {
            if (piece.support == deck.id && piece.module && piece.module->shape == Shape::EdgeRail &&
                Distance(deck.Placed().ToLocal(piece.position), start) < 0.05f)
                return true;
        }
        return false;
    };
    float best = RailReach;
    for (const BuiltPiece& deck : base.pieces) {
        if (!deck.module || !deck.module->Deck() || deck.module->Partial()) continue;
        const Module& on = *deck.module;
        if (Distance(deck.position, aim) > Length(on.boundsCenter) + Length(on.boundsSize) / 2 + RailReach)
            continue;
        Vec3 local = deck.Placed().ToLocal(aim);
        for (size_t edge = 0; edge < on.surface.size(); edge++) {
            auto ends = EdgeRails::EndsOf(on, int(edge));
            if (!ends || DistanceTo(ends->start, ends->end, local) >= best || taken(deck, ends->start))
                continue;
            best = DistanceTo(ends->start, ends->end, local);
            Vec3 way = ends->end - ends->start, level(way.x, 0, way.z);
            plan.snapped = true;
            plan.support = deck.id;
            plan.position = deck.Placed().ToWorld(ends->start);
            plan.rotation = deck.rotation * Look(level);
            plan.module = std::make_shared<Module>(EdgeRails::Fit(railing, Length(level), way.y));
            plan.hint = VaelLoc::F("Railing along the whole edge of {0}", NameOf(deck.kind));
        }
    }
    return plan;
}
