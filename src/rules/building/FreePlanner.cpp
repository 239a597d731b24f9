#include "rules/building/FreePlanner.h"
#include "engine/maths/Scalar.h"
#include "rules/building/KitSizes.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "services/text/VaelLoc.h"

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;
using Box = PieceOverlap::Box;

// Metres. A player who aims no more than this below the top of a piece means its top.
constexpr float TopEdge = 0.08f;
constexpr float FarthestEnd = 20; // metres from the aim; pieces farther away can't be continued
constexpr float SameEnd = 0.05f;
constexpr float MachineGap = 0.05f; // metres between a machine and what it stands beside
constexpr float TurnStep = 15;      // degrees by which `turn` turns a piece that continues another

Vec2 PlanOf(Vec3 p) { return {p.x, p.z}; }
float ToStep(float x) { return RoundHalfEven(x / FreePlanner::Step) * FreePlanner::Step; }

/// A piece's box in its own frame.
Box BoxOf(int kind, const Module* module) {
    if (module) return {module->boundsCenter, module->boundsSize};
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    if (!definition) return {Vec3(0), Vec3(0)};
    return {{0, definition->height / 2 + definition->floorOffset, 0},
            {2 * definition->halfFootprint.x, definition->height, 2 * definition->halfFootprint.y}};
}

/// Degrees from one direction to another, as seen from above.
float TurnBetween(Vec2 from, Vec2 to) { return SignedAngle({from.x, 0, from.y}, {to.x, 0, to.y}, Up); }

Vec3 Abs(Vec3 v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }
bool Linear(const Module* module) { return module && module->LinearFamily() > 0; }

} // namespace

/// The piece that the player aims at, and where on it.
struct FreePlanner::Onto {
    Onto(const BuiltPiece& piece, Vec3 aim)
        : piece(piece), box(BoxOf(piece.kind, piece.module.get())), aim(piece.Placed().ToLocal(aim)) {}

    const BuiltPiece& piece;
    Box box;
    Vec3 aim; ///< in the piece's frame
    float Top() const { return box.centre.y + box.size.y / 2; }
};

bool FreePlanner::MayStandFree(const Module* module) {
    if (!module || module->Concrete() || module->shape == Shape::Corner) return false;
    return module->BuildingPart() || module->shape == Shape::Catwalk || module->shape == Shape::SideRail ||
           module->LinearFamily() > 0;
}

std::string FreePlanner::NameOf(int kind) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    std::string name(
        VaelLoc::T(definition ? std::string_view(definition->displayName) : VaelLoc::N("structure")));
    size_t dash = name.find(" - ");
    if (dash != std::string::npos && dash > 0) name.resize(dash);
    return VaelLoc::Lower(name);
}

StructurePlan FreePlanner::Place(int kind, Vec3 aim, Quat rotation, float lift) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    StructurePlan plan{.kind = kind, .free = true, .hint = std::string(VaelLoc::T("Placed freely"))};
    if (definition) plan.module = definition->module;
    if (definition && !(plan.module && plan.module->worldSquare)) lift -= definition->floorOffset;
    if (plan.module && plan.module->shape == Shape::Roof) lift += kit_size::WallHeight;
    plan.position = aim + Normalize(aim) * lift;
    plan.rotation = rotation;
    return plan;
}

bool FreePlanner::OnSide(StructureId target, Vec3 aim) const {
    const BuiltPiece* piece = base.Find(target);
    if (!piece || piece->support || !piece->module || piece->module->Concrete()) return false;
    Onto onto(*piece, aim);
    return onto.aim.y < onto.Top() - TopEdge;
}

std::optional<Vec3> FreePlanner::SeenSide(StructureId target, Vec3 eyes, Vec3 aim) const {
    const BuiltPiece* piece = base.Find(target);
    if (!piece) return aim;
    Box box = BoxOf(piece->kind, piece->module.get());
    Vec3 from = piece->Placed().ToLocal(eyes), way = piece->Placed().ToLocal(aim) - from;
    float share = 0; // of the line to the aim, before it enters the box
    for (int axis : {0, 2}) {
        float side = box.centre[axis] - std::copysign(box.size[axis] / 2, way[axis]);
        if (std::abs(way[axis]) > 0.01f) share = std::max(share, (side - from[axis]) / way[axis]);
    }
    if (share == 0) return {};
    return piece->Placed().ToWorld(from + way * std::min(share, 1.0f));
}

StructurePlan FreePlanner::Snap(int kind, Vec3 aim, StructureId target, int turn) const {
    const Module* module = BuildCatalogue::Module(kind);
    const BuiltPiece* aimed = base.Find(target);
    if (aimed && module) {
        Onto onto(*aimed, aim);
        bool lid = module->shape == Shape::Roof || module->shape == Shape::UpperFloor;
        bool onWall = lid && aimed->module && aimed->module->shape == Shape::Wall;
        if (onWall || onto.aim.y > onto.Top() - TopEdge) return StackOn(kind, onto, turn);
    }
    if (Linear(module)) {
        StructurePlan plan = CarryOn(kind, aim, turn);
        if (plan.snapped) return plan;
    }
    return aimed ? Beside(kind, Onto(*aimed, aim), turn)
                 : StructurePlan{.kind = kind, .position = aim, .hint = {}};
}

StructurePlan FreePlanner::StackOn(int kind, const Onto& onto, int turn) const {
    const BuiltPiece& below = onto.piece;
    auto module = BuildCatalogue::Find(kind)->module;
    StructurePlan plan{.kind = kind, .snapped = true, .free = true, .hint = {}, .module = module};
    const Module* under = below.module.get();
    bool odd = turn & 1, lid = module->shape == Shape::Roof || module->shape == Shape::UpperFloor;
    if (lid && module->polygon.size() > 2 && under && under->shape == Shape::Wall) {
        // One edge of the roof or floor lies on the wall. The rest reaches away from the side that is aimed
        // at, or towards it if `turn` is odd.
        Vec2 from = module->polygon[0], to = module->polygon[1], middle = (from + to) * 0.5f,
             out = Normalize(Vec2(to.y - from.y, from.x - to.x));
        if (Dot(middle, out) < 0) out = -out;
        Vec3 away = (onto.aim.z <= 0) == !odd ? Forward : -Forward;
        Quat spin = AxisTurn(Up, SignedAngle({out.x, 0, out.y}, -away, Up));
        plan.rotation = below.rotation * spin;
        plan.position =
            below.position + below.rotation * (Vec3(0, onto.Top(), 0) - spin * Vec3(middle.x, 0, middle.y));
        plan.hint = VaelLoc::F("On the {0}: one of its edges", NameOf(below.kind));
        return plan;
    }
    bool wallOnRail = module->shape == Shape::Wall && under && under->shape != Shape::Wall;
    if (Linear(module.get()) && Linear(under) && !wallOnRail) {
        auto [a, b] = under->LinearEnds();
        auto [ownA, ownB] = module->LinearEnds();
        Vec2 way = PlanOf(b - a), own = PlanOf(ownB - ownA);
        Quat spin = Dot(way, way) > 1e-4f && Dot(own, own) > 1e-4f
                        ? AxisTurn(Up, TurnBetween(own, way) + (odd ? 180.0f : 0.0f))
                        : Quat(1, 0, 0, 0);
        float slack = std::max(0.0f, (Length(way) - Length(own)) / 2);
        Vec2 axis = Length(way) > 0.001f ? Normalize(way) : Vec2(1, 0), middle = PlanOf(a + b) * 0.5f;
        Vec2 at = middle + axis * Clamp(ToStep(Dot(PlanOf(onto.aim) - middle, axis)), -slack, slack);
        Vec3 ownMiddle = (ownA + ownB) * 0.5f;
        plan.rotation = below.rotation * spin;
        plan.position = below.position + below.rotation * Vec3(at.x, onto.Top(), at.y) -
                        plan.rotation * Vec3(ownMiddle.x, 0, ownMiddle.z);
        plan.hint = VaelLoc::F("Along the top of the {0}", NameOf(below.kind));
        return plan;
    }
    plan.rotation = below.rotation * AxisTurn(Up, 90 * float(turn));
    plan.position = below.position + below.rotation * Vec3(onto.aim.x, onto.Top(), onto.aim.z);
    plan.hint = VaelLoc::F("On top of the {0}", NameOf(below.kind));
    return plan;
}

StructurePlan FreePlanner::CarryOn(int kind, Vec3 aim, int turn) const {
    auto module = BuildCatalogue::Find(kind)->module;
    int family = module->LinearFamily();
    StructurePlan plan{.kind = kind, .position = aim, .free = true, .hint = {}, .module = module};
    float nearest = Reach;
    Vec3 end, out;
    const BuiltPiece* from = nullptr;
    for (const BuiltPiece& piece : base.pieces) {
        if (!piece.module || piece.module->LinearFamily() != family ||
            Distance(piece.position, aim) > FarthestEnd)
            continue;
        auto [a, b] = piece.module->LinearEnds();
        Vec3 first = piece.Placed().ToWorld(a), last = piece.Placed().ToWorld(b);
        Vec3 axis = ProjectOnPlane(last - first, piece.Placed().Up());
        axis = LengthSquared(axis) > 1e-4f ? Normalize(axis) : piece.rotation * Forward;
        for (auto [point, way] : {std::pair(last, axis), {first, -axis}}) {
            float distance = Length(ProjectOnPlane(point - aim, Normalize(aim)));
            if (distance >= nearest || EndTaken(point, piece.id, family)) continue;
            nearest = distance;
            end = point;
            out = way;
            from = &piece;
        }
    }
    if (!from) return plan;
    Vec3 up = Normalize(end);
    out = AxisTurn(up, TurnStep * float(turn)) * Normalize(ProjectOnPlane(out, up));
    auto [a, b] = module->LinearEnds();
    Vec3 own(b.x - a.x, 0, b.z - a.z);
    own = LengthSquared(own) < 1e-4f ? Forward : Normalize(own);
    Quat upright = FromTo(Up, up);
    plan.rotation = AxisTurn(up, SignedAngle(upright * own, out, up)) * upright;
    plan.position = end - plan.rotation * a;
    plan.snapped = true;
    plan.hint = VaelLoc::F("Carries on from the {0}'s end", NameOf(from->kind));
    return plan;
}

bool FreePlanner::EndTaken(Vec3 end, StructureId except, int family) const {
    for (const BuiltPiece& piece : base.pieces) {
        if (piece.id == except || !piece.module || piece.module->LinearFamily() != family ||
            Distance(piece.position, end) > FarthestEnd)
            continue;
        auto [a, b] = piece.module->LinearEnds();
        if (Distance(piece.Placed().ToWorld(a), end) < SameEnd ||
            Distance(piece.Placed().ToWorld(b), end) < SameEnd)
            return true;
    }
    return false;
}

StructurePlan FreePlanner::Beside(int kind, const Onto& onto, int turn) const {
    const BuiltPiece& other = onto.piece;
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    const Module* module = definition ? definition->module.get() : nullptr;
    StructurePlan plan{.kind = kind,
                       .snapped = true,
                       .free = MayStandFree(module),
                       .hint = {},
                       .module = definition ? definition->module : nullptr};
    float gap = module ? 0 : MachineGap;
    Quat spin = AxisTurn(Up, 90 * float(turn));
    Box own = BoxOf(kind, module);
    Vec3 half = Abs(spin * own.size) * 0.5f,
         reach = other.module || definition ? onto.box.size * 0.5f : Vec3(0);
    Vec3 from = onto.aim - onto.box.centre, to(0);
    // Puts the piece against the side that is aimed at, in steps along that side.
    bool alongZ = std::abs(from.x) / std::max(reach.x, 0.01f) >= std::abs(from.z) / std::max(reach.z, 0.01f);
    int across = alongZ ? 0 : 2, along = alongZ ? 2 : 0;
    float slack = std::max(0.0f, reach[along] - half[along]);
    to[across] = (from[across] < 0 ? -1.0f : 1.0f) * (gap + reach[across] + half[across]);
    to[along] = Clamp(ToStep(from[along]), -slack, slack);
    to.y = half.y - reach.y; // their bottoms are level
    plan.rotation = other.rotation * spin;
    plan.position = other.position + other.rotation * (onto.box.centre + to) - plan.rotation * own.centre;
    plan.hint = VaelLoc::F("Beside the {0}", NameOf(other.kind));
    return plan;
}
