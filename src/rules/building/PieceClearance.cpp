#include "rules/building/PieceClearance.h"
#include "rules/building/FoundationPiers.h"
#include "rules/building/KitSizes.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/building/WallJoints.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <array>

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;
using Box = PieceOverlap::Box;

constexpr float Touch = 0.015f; // metres by which footprints may overlap
constexpr float OnDeck = 0.06f; // metres; a piece no more than this below a deck's surface stands on it
// Metres within which two railings start at the same place, and a post stands at a wall's end.
constexpr float SameRail = 0.05f, AtWallsEnd = 0.08f;
constexpr float SameDeck = 0.05f; // metres between a removed deck and the one that was built in its place
// Metres that a wall may reach inside a roof's outline, or into another wall's stretch of an edge.
constexpr float OnOutline = 0.05f;

/// A placed piece with the definition of its kind.
struct Solid {
    PlacedPiece placed;
    const VaelDepotBuildDefinition& definition;
    StructureId support;

    const Module* module() const { return placed.module; }
    bool Is(Shape shape) const { return module() && module()->shape == shape; }
    bool Concrete() const { return module() && module()->Concrete(); }
    bool MultiLevel() const { return module() && module()->MultiLevel(); }
    bool BuildingPart() const { return module() && module()->BuildingPart(); }
    Box Bounds() const {
        if (module()) return {module()->boundsCenter, module()->boundsSize};
        Vec2 half = definition.halfFootprint;
        return {{0, definition.height / 2 + definition.floorOffset, 0},
                {2 * half.x, definition.height, 2 * half.y}};
    }
    Box InWorld() const {
        Box box = Bounds();
        return {placed.ToWorld(box.centre), box.size};
    }
};

bool FootprintsMeet(const Solid& a, const Solid& b) {
    return PieceOverlap::Footprints(a.placed, b.placed, Touch);
}

/// Whether two foundation tiles overlap, in a cell of the grid or placed freely.
bool TilesMeet(const Solid& a, const Solid& b) {
    return FootprintsMeet(a, b) && PieceOverlap::HeightSpans(a.placed, b.placed);
}

/// Whether a post stands at the end of a wall. On a slope, the post may belong to a higher or lower house
/// beside it, and the wall may stand in front of that house's wall.
bool AtEndOf(const Solid& wall, Vec3 post) {
    Vec3 local = wall.placed.ToLocal(post);
    float end = wall.module()->spanLength / 2 + kit_size::CornerSeat;
    return std::abs(std::abs(local.x) - end) < AtWallsEnd && local.z < AtWallsEnd &&
           local.z > -AtWallsEnd - kit_size::WallThickness;
}

/// Whether a roof or upper floor ends on a wall, and doesn't cut it. The wall may belong to a higher or lower
/// house next door.
bool EndsOn(const Solid& lid, const Solid& wall) {
    if (!lid.Is(Shape::Roof) && !lid.Is(Shape::UpperFloor)) return false;
    if (!lid.support || !wall.support || (!wall.Is(Shape::Wall) && !wall.Is(Shape::Corner))) return false;
    return std::ranges::none_of(std::array{-0.5f, 0.0f, 0.5f}, [&](float part) {
        Vec3 at = lid.placed.ToLocal(wall.placed.ToWorld({part * wall.module()->spanLength, 0, 0}));
        return lid.module()->Contains({at.x, at.z}, OnOutline);
    });
}

/// Whether two walls meet at a corner, even if their rooms are at different heights.
bool MeetAtCorner(const Solid& a, const Solid& b) {
    if (!a.Is(Shape::Wall) || !b.Is(Shape::Wall) || !a.support || !b.support) return false;
    if (std::abs(Dot(a.placed.rotation * Forward, b.placed.rotation * Forward)) > 0.9f) return false;
    PlacedPiece level = b.placed;
    level.position -= a.placed.Up() * a.placed.ToLocal(level.position).y;
    return PieceOverlap::MeetAtEnds(a.placed, level);
}

/// Whether two walls take the same stretch of a deck's edge. Each stretch has one wall, even if that stands
/// in front of a neighbour's wall that has been removed since.
bool OnOneStretch(const Solid& a, const Solid& b) {
    Vec3 at = a.placed.ToLocal(b.placed.position);
    float apart = (a.module()->spanLength + b.module()->spanLength) / 2;
    return std::abs(at.z) < 2 * kit_size::WallThickness && std::abs(at.x) < apart - OnOutline;
}

bool StandsOn(const Solid& a, const Solid& deck) {
    Vec3 local = deck.placed.ToLocal(a.placed.position);
    return local.y >= deck.module()->SurfaceHeight({local.x, local.z}) - OnDeck;
}

bool BodiesMeet(const Solid& a, const Solid& b, bool free) {
    Box aBox = a.InWorld(), bBox = b.InWorld();
    if (!PieceOverlap::Boxes(aBox, a.placed.rotation, bBox, b.placed.rotation)) return false;
    auto outlined = [](const Solid& piece) {
        return piece.module() && piece.module()->polygon.size() > 2 && !piece.Concrete();
    };
    if (free && outlined(a) && outlined(b) && !FootprintsMeet(a, b)) return false;
    if ((a.MultiLevel() || b.MultiLevel()) &&
        !PieceOverlap::MultiLevel(a.placed, a.Bounds(), b.placed, b.Bounds()))
        return false;
    if (a.Concrete() == b.Concrete()) return true;
    const Solid &tile = a.Concrete() ? a : b, &other = a.Concrete() ? b : a;
    if (other.BuildingPart() && !PieceOverlap::BuildingPart(other.placed, tile.placed)) return false;
    return !other.module() || PieceOverlap::EntersConcrete(other.placed, tile.placed);
}

bool Meet(const Solid& a, const Solid& b, bool free) {
    if (free && b.module() && b.module()->Deck() && StandsOn(a, b)) return false;
    int family = a.module() ? a.module()->LinearFamily() : 0;
    if (free && family && b.module() && b.module()->LinearFamily() == family &&
        PieceOverlap::MeetAtEnds(a.placed, b.placed))
        return false;
    if (a.Is(Shape::Catwalk) && b.Is(Shape::Catwalk)) return PieceOverlap::Catwalks(a.placed, b.placed);
    if (a.Concrete() && b.Concrete()) return TilesMeet(a, b);
    if (a.Is(Shape::Roof) && b.Is(Shape::Roof) && !FootprintsMeet(a, b)) return false;
    bool sameSupport = a.support && a.support == b.support;
    if (a.Is(Shape::EdgeRail) && b.Is(Shape::EdgeRail) && sameSupport)
        return Distance(a.placed.position, b.placed.position) < SameRail;
    if (sameSupport && a.Is(Shape::Wall) && b.Is(Shape::Wall)) return OnOneStretch(a, b);
    if (EndsOn(a, b) || EndsOn(b, a) || MeetAtCorner(a, b)) return false;
    auto are = [&](Shape one, Shape other) {
        return (a.Is(one) && b.Is(other)) || (a.Is(other) && b.Is(one));
    };
    if (are(Shape::Corner, Shape::EdgeRail)) return false; // railings may lead up to a joint
    bool joint = are(Shape::Corner, Shape::Wall);
    if (joint && (sameSupport || AtEndOf(a.Is(Shape::Wall) ? a : b,
                                         a.Is(Shape::Wall) ? b.placed.position : a.placed.position)))
        return false;
    return BodiesMeet(a, b, free);
}

/// Whether a machine would stand in a foundation's piers. It may stand between them.
bool PierMeets(const Solid& tile, const Solid& machine) {
    return !machine.module() &&
           PiersMeet(tile.placed, tile.support, machine.InWorld(), machine.placed.rotation);
}

} // namespace

Answer ClearOfBase(const BuiltBase& base, const StructurePlan& plan) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(plan.kind);
    if (!definition) return Answer::No(VaelLoc::T("Structure unavailable"));
    const Module* module = plan.module ? plan.module.get() : definition->module.get();
    Solid planned{{module, plan.position, plan.rotation}, *definition, plan.support};
    float reach = Length(planned.Bounds().size) + Length(planned.Bounds().centre);
    const BuiltPiece* floor = base.FindSupport(plan.support);
    StructureId below; // stairs reach down to it
    if (floor && planned.Is(Shape::InteriorStairs)) below = floor->support;
    for (const BuiltPiece& piece : base.pieces) {
        if (piece.id == plan.support || piece.id == below) continue;
        float apart = Distance(piece.position, plan.position);
        if (apart > reach + 64) continue; // no piece is larger
        const VaelDepotBuildDefinition* own = BuildCatalogue::Find(piece.kind);
        if (!own) continue;
        Solid built{piece.Placed(), *own, piece.support};
        if (apart > reach + Length(built.Bounds().size) + Length(built.Bounds().centre)) continue;
        // What stayed when a deck was removed stands on the same kind of deck that was built in its place.
        const BuiltPiece* deck = floor ? base.FindSupport(piece.support) : nullptr;
        if (deck && deck->kind == floor->kind && Distance(deck->position, floor->position) < SameDeck)
            built.support = plan.support;
        if (!Meet(planned, built, plan.free) && !PierMeets(planned, built) && !PierMeets(built, planned))
            continue;
        if (planned.Concrete() && built.Concrete())
            return Answer::No(VaelLoc::T("This foundation overlaps another tile"));
        if (planned.Is(Shape::EdgeRail) && built.Is(Shape::EdgeRail))
            return Answer::No(VaelLoc::T("This edge already has a railing"));
        return Answer::No(VaelLoc::F("Blocked by {0}", VaelLoc::T(own->displayName)));
    }
    if (planned.Is(Shape::Wall) && plan.support) { // the posts that come with it also need room
        for (const WallJoint& joint : FindWallJoints(base, plan.support, &plan)) {
            if (std::ranges::find(joint.walls, StructureId()) == joint.walls.end()) continue;
            if (Answer clear = ClearOfBase(base, joint.plan); !clear) return clear;
        }
    }
    return Answer::Yes(plan.snapped ? std::string_view(plan.hint) : VaelLoc::T("Ready to build"));
}
