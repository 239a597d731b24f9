#include "rules/building/BuildingPlanner.h"
#include "engine/maths/Bounds.h"
#include "engine/maths/Scalar.h"
#include "rules/building/KitSizes.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

using namespace kit_size;

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;

// The shortest walls that can be built, in metres.
constexpr float ShortestWall = 1.6f, ShortestDoorWall = 3.12f;
// Metres by which a wall may miss a deck's edge and still stand on it (`OnEdge`) or border the deck
// (`PastEdge`), and by which heights may differ and still count as equal.
constexpr float OnEdge = 0.025f, PastEdge = 0.03f, SameHeight = 0.04f;
// The same for a wall that stands in front of a neighbouring house's wall.
constexpr float BesideEdge = PastEdge + WallThickness;
// Metres between the origins of a wall and a deck, or of two walls, beyond which they never touch.
constexpr float NearDecks = 30, NearWalls = 12;

// Kinds of the same piece: for hexagonal decks, which only older saves have, and for square ones.
constexpr std::pair<int, int> Partners[] = {{structure::HexRoof, structure::Roof},
                                            {structure::HexUpperFloor, structure::UpperFloor},
                                            {structure::HexStairwellFloor, structure::StairwellFloor}};

Vec2 PlanOf(Vec3 p) { return {p.x, p.z}; }
Vec3 Lifted(Vec2 p, float height) { return {p.x, height, p.y}; }
float SquaredDistance(Vec2 a, Vec2 b) { return Dot(a - b, a - b); }

Bounds BoxOf(const std::vector<Vec2>& polygon) {
    Bounds box;
    for (Vec2 p : polygon) box.Add(Lifted(p, 0));
    return box;
}

/// Gives a piece the bounds of a new footprint, with the old height.
void BoundAgain(Module& module, const std::vector<Vec2>& polygon) {
    Bounds box = BoxOf(polygon);
    module.boundsCenter = {box.Centre().x, module.boundsCenter.y, box.Centre().z};
    module.boundsSize = {box.Size().x, module.boundsSize.y, box.Size().z};
}

/// How a point lies along an edge: metres from its start, and from its line.
struct AlongEdge {
    AlongEdge(Vec2 from, Vec2 to, Vec2 point) {
        Vec2 way = Normalize(to - from), offset = point - from;
        length = Distance(from, to);
        along = Dot(offset, way);
        aside = std::abs(offset.x * way.y - offset.y * way.x);
    }
    bool Within(float slack, float beside) const {
        return along >= -slack && along <= length + slack && aside < beside;
    }
    float length, along, aside;
};

bool BothOnOneEdge(const std::vector<Vec2>& polygon, Vec2 a, Vec2 b, float slack, float beside) {
    for (size_t i = 0; i < polygon.size(); i++) {
        Vec2 from = polygon[i], to = polygon[(i + 1) % polygon.size()];
        if (AlongEdge(from, to, a).Within(slack, beside) && AlongEdge(from, to, b).Within(slack, beside))
            return true;
    }
    return false;
}

/// Lists the boxes that an upper floor fills: its slab, and round a stairwell also the railing.
void FillFloor(Module& floor) {
    floor.occupiedCenters.clear();
    floor.occupiedSizes.clear();
    auto fill = [&](Vec3 low, Vec3 high) {
        floor.occupiedCenters.push_back((low + high) * 0.5f);
        floor.occupiedSizes.push_back(high - low);
    };
    constexpr float Top = FloorThickness, Rail = FloorThickness + 1.1f;
    float x = floor.boundsSize.x / 2, z = floor.boundsSize.z / 2;
    Vec2 hole = floor.openingHalfSize;
    if (hole.x <= 0) return fill({-x, 0, -z}, {x, Top, z});
    fill({-x, 0, -z}, {x, Top, -hole.y});
    fill({-x, 0, hole.y}, {x, Top, z});
    fill({-x, 0, -hole.y}, {-hole.x, Top, hole.y});
    fill({hole.x, 0, -hole.y}, {x, Top, hole.y});
    fill({-1.7f, Top, -2.25f}, {-1.58f, Rail, 2.25f});
    fill({1.58f, Top, -2.25f}, {1.7f, Rail, 2.25f});
    fill({-1.7f, Top, -2.26f}, {1.7f, Rail, -2.14f});
    fill({-1.7f, Top, 2.14f}, {StairwellGate, Rail, 2.26f}); // players pass through the rest of this side
}

} // namespace

/// The deck that a part is fitted to.
struct BuildingPlanner::Support {
    const BuiltPiece& piece;
    const Module& module;
    const std::vector<Vec2>& corners = module.polygon;

    Vec2 Corner(size_t i) const { return corners[i % corners.size()]; }
    Vec3 ToWorld(Vec3 local) const { return piece.position + piece.rotation * local; }
    Vec2 Local(Vec3 world) const { return PlanOf(Inverse(piece.rotation) * (world - piece.position)); }
    Vec3 Up() const { return piece.rotation * engine::Up; }
};

StructurePlan BuildingPlanner::Plan(int kind, Vec3 aim, StructureId target) const {
    const Module* module = BuildCatalogue::Module(kind);
    return module && module->MultiLevel() ? PlanLevel(kind, aim, target) : PlanPart(kind, aim, target);
}

StructurePlan BuildingPlanner::PlanPart(int kind, Vec3 aim, StructureId target) const {
    StructurePlan plan{
        .kind = kind, .position = aim, .hint = std::string(VaelLoc::T("Aim at a flat foundation"))};
    const Module* part = BuildCatalogue::Module(kind);
    if (!part) return plan;
    // Players who aim at a wall mean a deck beside it.
    const BuiltPiece* aimed = base.Find(target);
    const Module* aimedAt = aimed ? BuildCatalogue::Module(aimed->kind) : nullptr;
    if (aimedAt && aimedAt->BuildingPart() && !aimedAt->Deck()) target = DeckMeant(kind, *aimed, aim);

    const BuiltPiece* piece = base.FindSupport(target);
    if (!piece || !piece->module) return plan;
    Support on{*piece, *piece->module};
    if (!on.module.Flat() || on.module.Partial() || on.corners.size() < 3) return plan;
    if (part->shape == Shape::Roof) {
        int variant = GridVariant(kind, on.corners.size());
        if (variant != kind) return PlanPart(variant, aim, target);
        if (part->meshPolygon.size() != on.corners.size()) return plan;
    }

    auto fitted = std::make_shared<Module>(*part);
    plan.support = target;
    plan.snapped = true;
    plan.rotation = piece->rotation;
    if (part->shape == Shape::Roof)
        FitRoof(plan, *fitted, on);
    else if (part->shape == Shape::Corner)
        FitCorner(plan, *fitted, on, aim);
    else
        FitWall(plan, *fitted, on, aim);
    plan.module = std::move(fitted);
    if (part->shape != Shape::Wall) return plan;

    if (plan.module->spanLength < (part->slidingDoor ? ShortestDoorWall : ShortestWall)) {
        plan.support = {};
        plan.snapped = false;
        plan.module = nullptr;
        plan.hint = VaelLoc::T("This edge is too short for this wall size");
        return plan;
    }
    return OnLowestDeck(std::move(plan));
}

void BuildingPlanner::FitRoof(StructurePlan& plan, Module& fitted, const Support& on) const {
    plan.position = on.piece.position + on.Up() * (on.module.high + WallHeight);
    fitted.polygon = Ordered(fitted.meshPolygon, on.corners);
    BoundAgain(fitted, fitted.polygon);
    plan.hint = VaelLoc::T("Roof fitted to this foundation");
}

void BuildingPlanner::FitCorner(StructurePlan& plan, Module& fitted, const Support& on, Vec3 aim) const {
    Vec2 local = on.Local(aim);
    float best = 1e30f;
    for (size_t i = 0; i < on.corners.size(); i++) {
        Vec2 corner = on.Corner(i);
        if (SquaredDistance(local, corner) >= best) continue;
        best = SquaredDistance(local, corner);
        Vec2 before = Normalize(on.Corner(i + on.corners.size() - 1) - corner),
             after = Normalize(on.Corner(i + 1) - corner);
        Vec2 middle = Normalize(before + after);
        plan.position = on.ToWorld(Lifted(corner, on.module.high));
        plan.rotation = on.piece.rotation * Look({middle.y, 0, -middle.x});
        bool any = Length(before) > 0 && Length(after) > 0;
        fitted.cornerAngle = any ? std::acos(Clamp(Dot(before, after), -1.0f, 1.0f)) * RadiansToDegrees : 0;
    }
    float half = fitted.cornerAngle * DegreesToRadians / 2;
    Vec3 scale(2 * std::cos(half), 1, std::sin(half) / 0.8660254f);
    fitted.boundsCenter *= scale;
    fitted.boundsSize *= scale;
    plan.hint = VaelLoc::T("Corner joint snapped");
}

void BuildingPlanner::FitWall(StructurePlan& plan, Module& fitted, const Support& on, Vec3 aim) const {
    Vec2 local = on.Local(aim);
    int sections = Clamp(fitted.wallDivisions, 1, 3);
    float best = 1e30f;
    for (size_t i = 0; i < on.corners.size(); i++) {
        Vec2 from = on.Corner(i), way = Normalize(on.Corner(i + 1) - from);
        float length = (Distance(from, on.Corner(i + 1)) - 2 * CornerSeat) / float(sections);
        for (int section = 0; section < sections; section++) {
            Vec2 middle = from + way * (CornerSeat + length * (float(section) + 0.5f));
            if (SquaredDistance(local, middle) >= best) continue;
            best = SquaredDistance(local, middle);
            // Its front faces into the building.
            Vec3 in =
                middle.x * way.y - middle.y * way.x < 0 ? Vec3(way.y, 0, -way.x) : Vec3(-way.y, 0, way.x);
            plan.position = on.ToWorld(Lifted(middle, on.module.high));
            plan.rotation = on.piece.rotation * Look(in);
            fitted.spanLength = length;
        }
    }
    fitted.boundsCenter.x = 0;
    fitted.boundsSize.x = fitted.spanLength;
    if (MeetsNeighbours({&fitted, plan.position, plan.rotation}))
        plan.position += plan.rotation * Forward * WallThickness;
    plan.hint = fitted.wallDivisions >= 2 ? VaelLoc::F("Wall snapped - {0} sections per edge", sections)
                                          : std::string(VaelLoc::T("Wall snapped - 1 section per edge"));
}

/// Whether a wall must go in front of a neighbour's. On a slope, houses side by side stand at different
/// heights, and each has its own wall. No wall goes in front of a door, and no door in front of a wall,
/// because players step through doors from one house into the other.
bool BuildingPlanner::MeetsNeighbours(const PlacedPiece& wall) const {
    if (wall.module->slidingDoor) return false;
    auto boxOf = [](const PlacedPiece& piece) {
        return PieceOverlap::Box{piece.ToWorld(piece.module->boundsCenter), piece.module->boundsSize};
    };
    auto meets = [&](bool door) {
        return std::ranges::any_of(base.pieces, [&](const BuiltPiece& other) {
            return LengthSquared(other.position - wall.position) < NearWalls * NearWalls && other.support &&
                   other.module && other.module->shape == Shape::Wall && other.module->slidingDoor == door &&
                   Dot(other.rotation * Forward, wall.rotation * Forward) < -0.9f && // back to back
                   std::abs(wall.ToLocal(other.position).y) > SameHeight &&
                   PieceOverlap::Boxes(boxOf(wall), wall.rotation, boxOf(other.Placed()), other.rotation);
        });
    };
    return meets(false) && !meets(true); // it may meet a half wall and a half door wall
}

StructurePlan BuildingPlanner::OnLowestDeck(StructurePlan wall) const {
    Vec3 along = wall.rotation * Right * (wall.module->spanLength / 2);
    for (const BuiltPiece& deck : base.pieces) {
        if (deck.id >= wall.support) break;
        const Module* own = BuildCatalogue::Module(deck.kind);
        if (!own || !own->Flat() || !deck.module || Distance(deck.position, wall.position) > NearDecks)
            continue;
        if (deck.module->polygon.size() < 3 || deck.module->Partial()) continue;
        Vec3 a = deck.Placed().ToLocal(wall.position - along),
             b = deck.Placed().ToLocal(wall.position + along);
        if (std::abs(a.y - deck.module->high) > SameHeight || std::abs(b.y - deck.module->high) > SameHeight)
            continue;
        if (BothOnOneEdge(deck.module->polygon, PlanOf(a), PlanOf(b), 0.02f, OnEdge))
            return PlanPart(wall.kind, wall.position, deck.id);
    }
    return wall;
}

StructurePlan BuildingPlanner::PlanLevel(int kind, Vec3 aim, StructureId target) const {
    StructurePlan plan{
        .kind = kind, .position = aim, .hint = std::string(VaelLoc::T("Aim at the supporting floor"))};
    const Module* part = BuildCatalogue::Module(kind);
    const BuiltPiece* aimed = base.Find(target);
    const Module* aimedAt = aimed ? BuildCatalogue::Module(aimed->kind) : nullptr;
    if (aimedAt && !aimedAt->Deck()) target = DeckMeant(kind, *aimed, aim);
    if (part->shape == Shape::InteriorStairs) target = StairwellOver(target);

    const BuiltPiece* piece = base.FindSupport(target);
    if (!piece || !piece->module) return plan;
    Support on{*piece, *piece->module};
    if (!on.module.Flat() || on.module.Partial()) return plan;
    if (part->shape == Shape::UpperFloor && on.corners.size() > 2) {
        int variant = GridVariant(kind, on.corners.size());
        if (variant != kind) return PlanLevel(variant, aim, target);
    }

    auto fitted = std::make_shared<Module>(*part);
    plan.rotation = piece->rotation;
    if (part->shape == Shape::UpperFloor) {
        if (!FitFloor(plan, *fitted, on)) return plan;
    } else if (part->shape == Shape::Landing) {
        if (!FitLanding(plan, on, aim)) return plan;
    } else {
        if (on.module.shape != Shape::UpperFloor || on.module.openingHalfSize.x == 0) {
            plan.hint = VaelLoc::T("Aim at a stairwell floor opening");
            return plan;
        }
        plan.position = piece->position - on.Up() * WallHeight; // stairs hang from the floor above
        plan.hint = VaelLoc::T("Compact stairs fitted to this opening");
    }
    plan.module = std::move(fitted);
    plan.support = target;
    plan.snapped = true;
    return plan;
}

/// The deck that players mean when they aim at a wall. A wall between two rooms belongs to one of them, but
/// players who place a roof, a floor or stairs mean the room on their own side. If that can't have a roof
/// yet, they may mean the other room.
StructureId BuildingPlanner::DeckMeant(int kind, const BuiltPiece& wall, Vec3 aim) const {
    Shape shape = BuildCatalogue::Module(kind)->shape;
    auto covers = [](Shape one) { return one == Shape::Roof || one == Shape::UpperFloor; };
    if (!covers(shape) && shape != Shape::InteriorStairs) return wall.support;
    auto open = [&](const BuiltPiece& deck) {
        return std::ranges::none_of(base.pieces, [&](const BuiltPiece& piece) {
            return piece.support == deck.id && piece.module && covers(piece.module->shape);
        });
    };
    StructureId meant = wall.support;
    int best = 0;
    for (const BuiltPiece& deck : base.pieces) {
        if (Distance(deck.position, wall.position) > NearDecks || !Borders(wall, deck)) continue;
        bool own = deck.module->Contains(PlanOf(deck.Placed().ToLocal(aim)));
        bool ready = covers(shape) && (own || open(deck)) && CompleteWallRing(deck.id);
        if (int fits = own + 2 * ready; fits > best) {
            best = fits;
            meant = deck.id;
        }
    }
    return meant;
}

/// The stairwell above a deck, because players who place stairs may aim into the room below it. Returns
/// `deck` if that is a stairwell floor itself, or has none above it.
StructureId BuildingPlanner::StairwellOver(StructureId deck) const {
    auto opens = [](const BuiltPiece& piece) { return piece.module && piece.module->openingHalfSize.x > 0; };
    const BuiltPiece* aimed = deck ? base.FindSupport(deck) : nullptr;
    if (!aimed || opens(*aimed)) return deck;
    auto above = std::ranges::find_if(
        base.pieces, [&](const BuiltPiece& piece) { return piece.support == deck && opens(piece); });
    return above == base.pieces.end() ? deck : above->id;
}

bool BuildingPlanner::FitFloor(StructurePlan& plan, Module& fitted, const Support& on) const {
    if (on.corners.size() != fitted.meshPolygon.size()) {
        plan.hint = VaelLoc::T("Upper floors need a foundation or floor of their shape");
        return false;
    }
    plan.position = on.piece.position + on.Up() * (on.module.high + WallHeight);
    fitted.polygon = Ordered(fitted.meshPolygon, on.corners);
    // The moon is round, so cells are wider the higher they are.
    if (base.StandsOnGrid(on.piece)) {
        float grown = Dot(on.Up(), plan.position) / std::max(Dot(on.Up(), on.piece.position), 1.0f);
        for (Vec2& corner : fitted.polygon) corner *= grown;
    }
    fitted.surface.clear();
    for (Vec2 corner : fitted.polygon) fitted.surface.push_back(Lifted(corner, FloorThickness));
    BoundAgain(fitted, fitted.polygon);
    FillFloor(fitted);
    plan.hint = VaelLoc::T("Upper floor - 3.25 m storey");
    return true;
}

bool BuildingPlanner::FitLanding(StructurePlan& plan, const Support& on, Vec3 aim) const {
    if (on.corners.size() < 3) {
        plan.hint = VaelLoc::T("Attach the landing to a foundation or upper floor edge");
        return false;
    }
    Vec2 local = on.Local(aim);
    float best = 1e30f;
    for (size_t i = 0; i < on.corners.size(); i++) {
        Vec2 middle = (on.Corner(i) + on.Corner(i + 1)) * 0.5f,
             way = Normalize(on.Corner(i + 1) - on.Corner(i));
        if (SquaredDistance(local, middle) >= best) continue;
        best = SquaredDistance(local, middle);
        Vec2 out = middle.x * way.y - middle.y * way.x >= 0 ? Vec2(way.y, -way.x) : Vec2(-way.y, way.x);
        plan.position = on.ToWorld(Lifted(middle + out, on.module.high - FloorThickness));
        plan.rotation = on.piece.rotation * Look(Lifted(-out, 0));
    }
    plan.hint = VaelLoc::T("3 x 2 m landing snapped to the edge");
    return true;
}

Answer BuildingPlanner::Check(const StructurePlan& plan) const {
    const Module* part = BuildCatalogue::Module(plan.kind);
    if (part && part->shape == Shape::Corner)
        return Answer::No(VaelLoc::T("Corner joints are included automatically with adjoining walls"));
    if (!part || !plan.support || !plan.module || !plan.snapped) return Answer::No(plan.hint);
    StructurePlan again = Plan(plan.kind, plan.position, plan.support);
    bool levels = part->MultiLevel();
    if (!again.module || Distance(again.position, plan.position) > 0.01f ||
        Angle(again.rotation, plan.rotation) > 0.1f)
        return Answer::No(levels ? VaelLoc::T("Snap this piece to its supporting floor")
                                 : VaelLoc::T("Snap this piece to its foundation"));
    if (part->shape == Shape::InteriorStairs) {
        const BuiltPiece* floor = base.Find(plan.support);
        const BuiltPiece* below = floor ? base.Find(floor->support) : nullptr;
        if (below && below->module && below->module->openingHalfSize.x > 0)
            return Answer::No(
                VaelLoc::T("These stairs need a solid floor below; use another room for the next stairwell"));
    }
    if (part->shape == Shape::Roof || part->shape == Shape::UpperFloor) return CompleteWallRing(plan.support);
    return Answer::Yes(plan.hint);
}

Answer BuildingPlanner::CompleteWallRing(StructureId support) const {
    const auto missing = [] {
        return Answer::No(VaelLoc::T("Complete all the wall edges first; corner joints are automatic"));
    };
    const BuiltPiece* deck = base.Find(support);
    if (!deck || !deck->module) return missing();
    std::vector<const BuiltPiece*> walls;
    for (const BuiltPiece& piece : base.pieces) {
        if (Distance(piece.position, deck->position) <= NearDecks && piece.module &&
            piece.module->shape == Shape::Wall && Borders(piece, *deck))
            walls.push_back(&piece);
    }
    const std::vector<Vec2>& corners = deck->module->polygon;
    for (size_t i = 0; i < corners.size(); i++) {
        std::vector<Vec2> covered; // where walls stand along the edge: from, to
        float length = Distance(corners[i], corners[(i + 1) % corners.size()]);
        for (const BuiltPiece* wall : walls) {
            AlongEdge at(corners[i], corners[(i + 1) % corners.size()],
                         PlanOf(deck->Placed().ToLocal(wall->position)));
            float half = wall->module->spanLength / 2;
            if (at.aside <= BesideEdge) covered.emplace_back(at.along - half, at.along + half);
        }
        std::sort(covered.begin(), covered.end(), [](Vec2 a, Vec2 b) { return a.x < b.x; });
        float reached = CornerSeat;
        for (Vec2 wall : covered) {
            if (wall.x > reached + OnEdge) break;
            reached = std::max(reached, wall.y);
        }
        if (reached < length - CornerSeat - OnEdge) return missing();
    }
    return Answer::Yes(VaelLoc::T("Supported by the complete wall ring"));
}

bool BuildingPlanner::Borders(const BuiltPiece& wall, const BuiltPiece& deck) const {
    const Module* own = BuildCatalogue::Module(wall.kind);
    if (!own || own->shape != Shape::Wall || !wall.module || !deck.module) return false;
    const Module& on = *deck.module;
    if (!on.Flat() || on.Partial() || on.polygon.size() < 3) return false;
    Vec3 along = wall.rotation * Right * (wall.module->spanLength / 2);
    Vec3 a = deck.Placed().ToLocal(wall.position - along), b = deck.Placed().ToLocal(wall.position + along);
    if (std::abs(a.y - on.high) > 0.05f || std::abs(b.y - on.high) > 0.05f) return false;
    return BothOnOneEdge(on.polygon, PlanOf(a), PlanOf(b), PastEdge, wall.support ? BesideEdge : PastEdge);
}

int BuildingPlanner::GridVariant(int kind, size_t corners) {
    auto fits = [&](int other) {
        const Module* module = BuildCatalogue::Module(other);
        return module && module->meshPolygon.size() == corners;
    };
    if (fits(kind)) return kind;
    for (auto [hex, square] : Partners) {
        int partner = kind == hex ? square : kind == square ? hex : 0;
        if (partner && fits(partner)) return partner;
    }
    return kind;
}

std::vector<Vec2> BuildingPlanner::Ordered(const std::vector<Vec2>& from, std::vector<Vec2> to) {
    std::sort(to.begin(), to.end(),
              [](Vec2 a, Vec2 b) { return std::atan2(a.y, a.x) < std::atan2(b.y, b.x); });
    if (from.size() != to.size()) return to;
    size_t best = 0;
    float least = 1e30f;
    for (size_t offset = 0; offset < to.size(); offset++) {
        float cost = 0;
        for (size_t i = 0; i < to.size(); i++)
            cost += 1 - Dot(Normalize(from[i]), Normalize(to[(offset + i) % to.size()]));
        if (cost < least) {
            least = cost;
            best = offset;
        }
    }
    std::rotate(to.begin(), to.begin() + ptrdiff_t(best), to.end());
    return to;
}
