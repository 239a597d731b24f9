#include "rules/building/GridPlanner.h"
#include "engine/maths/Bounds.h"
#include "engine/maths/Scalar.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <array>
#include <optional>
#include <tuple>

namespace {

using Module = VaelFoundationModule;

constexpr int Sides = 4;
constexpr float Quarter = 90;
// Metres
constexpr float Sunk = 0.025f;            // from the lowest ground under a piece down to its foot
constexpr float MostLift = 0.15f;         // of a ramp above the lowest ground, so that it isn't buried
constexpr float MostBuried = 0.06f;       // ground that may stay on a ramp that is lifted
constexpr float Hill = 0.2f;              // ground this far above a ramp's upper edge is a hill
constexpr float AboveGround = 0.05f;      // least height above the ground of a deck that is lifted out of it
constexpr float MostBuriedInLine = 0.25f; // the most ground on a deck that continues a neighbour's
constexpr float MostRise = 0.4f; // extra height of a first foundation, so that its neighbours can line up
// The ground is measured this far to each side of a first foundation's middle, up to its neighbours' far
// side.
constexpr float Beside = 12;
// Pieces are neighbours if their middles are within the first distance, and within the second as seen from
// above.
constexpr float NeighboursWithin = 40, SharesCorner = 13;
constexpr float SameCorner = 0.05f, SameHeight = 0.03f;
constexpr float OnDeck = 0.09f; // a machine's base is at most this far above or below its deck

Vec2 PlanOf(Vec3 p) { return {p.x, p.z}; }
Vec3 OnPlane(Vec2 p) { return {p.x, 0, p.y}; }
Quat TurnOf(int side) { return AxisTurn(Up, Quarter * float(side)); }
int SideOf(float yaw) { return FloorMod(RoundToInt(double(yaw / Quarter)), Sides); }

const Module* SquareModule(int kind) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    return definition && definition->module && definition->module->worldSquare ? definition->module.get()
                                                                               : nullptr;
}

std::string NameOf(int kind) { return std::string(VaelLoc::T(BuildCatalogue::Find(kind)->displayName)); }

/// Whether a piece still rests on a removed foundation, or is a machine that hangs where it stood on it.
bool StayedOn(const BuiltPiece& gone, const BuiltPiece& piece) {
    if (piece.support) return piece.support == gone.id;
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(piece.kind);
    if (!definition) return false;
    Vec3 foot = gone.Placed().ToLocal(piece.Placed().ToWorld({0, definition->floorOffset, 0}));
    return std::abs(foot.y - gone.module->high) < OnDeck && gone.module->Contains(PlanOf(foot));
}

/// How far the origin must rise for a corner to be as far from the moon's middle as a neighbour's: corners
/// move out as the piece rises.
float RiseTo(Vec3 corner, Vec3 top, double radius) {
    double y = double(corner.y), wanted = Dot(DVec3(top), DVec3(top));
    double widening = (double(corner.x) * corner.x + double(corner.z) * corner.z) / (radius * radius) + 1;
    return float((-y + std::sqrt(std::max(0.0, y * y - (y * y - wanted) * widening))) / widening - radius);
}

} // namespace

Quat BuildingGround::Lean(const PlacedPiece& machine, Vec2 halfFootprint) const {
    auto corner = [&](float x, float z) {
        return point(Normalize(machine.ToWorld({x * halfFootprint.x, 0, z * halfFootprint.y})));
    };
    Vec3 normal = Normalize(Cross(corner(1, 1) - corner(-1, -1), corner(1, -1) - corner(-1, 1)));
    return FromTo(machine.Up(), normal) * machine.rotation;
}

/// The ground in a cell, in the cell's own frame, and how a piece lies on it.
struct GridPlanner::Site {
    Vec3 origin, up;
    Quat frame;
    int side = 0;   ///< the piece's quarter turns
    float lift = 0; ///< of the piece above the origin
    float lowest = 0, highest = 0;
    std::vector<Vec3> samples; ///< places in the cell; y is the ground's height there

    /// How far a piece must be lifted so that no ground lies above its deck.
    float Clear(const Module& fitted) const {
        float clear = -1e30f;
        for (Vec3 sample : samples) {
            Vec3 own = Inverse(TurnOf(side)) * Vec3(sample.x, 0, sample.z);
            clear = std::max(clear, sample.y - fitted.SurfaceHeight(PlanOf(own)));
        }
        return clear;
    }
    /// Whether a hill would bury all but a strip of a piece that is turned and lifted like this.
    bool Buries(const Module& piece, int turn, float raise) const {
        auto covered = std::ranges::count_if(samples, [&](Vec3 sample) {
            Vec3 own = Inverse(TurnOf(turn)) * Vec3(sample.x, 0, sample.z);
            return sample.y > raise + piece.SurfaceHeight(PlanOf(own));
        });
        return covered * 6 > std::ssize(samples) * 5 && highest > raise + piece.high + Hill;
    }
    /// A way in which a ramp continues a neighbour.
    struct Way {
        int side;
        float lift;
        const BuiltPiece* to;
    };
    /// The way that a ramp chooses by itself. It joins as many neighbours as possible, even ramps beside it.
    /// Among equal ways, it keeps out of a hill, then continues another ramp, then leads up to a deck, not
    /// away from it.
    const Way& BestWay(const Module& ramp, const std::vector<Way>& ways) const {
        return *std::ranges::max_element(ways, {}, [&](const Way& way) {
            auto joins = std::ranges::count_if(ways, [&](const Way& other) {
                return other.side == way.side && std::abs(other.lift - way.lift) <= SameHeight;
            });
            Vec3 ahead = frame * TurnOf(way.side) * Forward;
            bool goesOn = !way.to->module->Flat() && Dot(ahead, way.to->rotation * Forward) > 0.9f &&
                          std::abs(Dot(ahead, way.to->position - origin)) > 1; // not beside it
            return std::tuple(joins, !Buries(ramp, way.side, way.lift), goesOn, -way.lift);
        });
    }
    /// The lift at which an edge of a piece, given by its two corners, continues an edge of a neighbour; none
    /// if it can't.
    std::optional<float> InLine(const std::array<Vec3, 2>& edge, Quat rotation,
                                const BuiltPiece& neighbour) const {
        float radius = Length(origin), lifts[2];
        for (size_t i = 0; i < 2; i++) {
            Vec3 way = Normalize(origin + rotation * OnPlane(PlanOf(edge[i])));
            auto met = std::ranges::find_if(neighbour.module->surface, [&](Vec3 top) {
                Vec3 there = neighbour.Placed().ToWorld(OnPlane(PlanOf(top)));
                return Distance(Normalize(there), way) <= SameCorner / radius;
            });
            if (met == neighbour.module->surface.end()) return {};
            lifts[i] = RiseTo(edge[i], neighbour.Placed().ToWorld(*met), double(radius));
        }
        if (std::abs(lifts[0] - lifts[1]) > SameHeight) return {};
        return (lifts[0] + lifts[1]) / 2;
    }
};

std::shared_ptr<const Module> GridPlanner::Fit(const Module& piece, Vec3 position, Quat rotation) const {
    Vec3 up = rotation * Up;
    std::vector<Vec2> corners;
    for (Vec3 corner : grid.Corners(~CellAt(position))) {
        Vec3 onPlane = corner * (Dot(up, position) / std::max(Dot(up, corner), 1e-4f));
        corners.push_back(PlanOf(Inverse(rotation) * (onPlane - position)));
    }
    auto turnOf = [](Vec2 p) { return std::atan2(p.y, p.x) * RadiansToDegrees; };
    std::sort(corners.begin(), corners.end(), [&](Vec2 a, Vec2 b) { return turnOf(a) < turnOf(b); });
    size_t best = 0;
    float least = 1e30f;
    for (size_t offset = 0; offset < Sides; offset++) {
        float sum = 0;
        for (size_t i = 0; i < Sides; i++)
            sum += std::abs(
                FloorMod(turnOf(corners[(i + offset) % Sides]) - turnOf(piece.meshPolygon[i]) + 180, 360.0f) -
                180);
        if (sum < least) {
            least = sum;
            best = offset;
        }
    }
    std::rotate(corners.begin(), corners.begin() + ptrdiff_t(best), corners.end());

    auto fitted = std::make_shared<Module>(piece);
    Bounds box;
    for (size_t i = 0; i < Sides; i++) {
        fitted->surface[i] = {corners[i].x, piece.surface[i].y, corners[i].y};
        box.Add(OnPlane(corners[i]));
    }
    fitted->polygon = std::move(corners);
    fitted->boundsCenter = {box.Centre().x, piece.boundsCenter.y, box.Centre().z};
    fitted->boundsSize = {box.Size().x, piece.boundsSize.y, box.Size().z};
    return fitted;
}

bool GridPlanner::OffGrid(const Module& piece, Vec3 position, Quat rotation) const {
    if (!piece.worldSquare || piece.meshPolygon.size() != Sides) return false;
    int cell = CellAt(position);
    if (Length(position) * Length(Cross(Normalize(position), grid.Center(~cell))) > 0.02f) return true;
    Quat turn = Inverse(grid.Upright(grid.Center(~cell))) * rotation;
    if ((turn * Up).y < 0.99995f) return true;
    Vec3 ahead = turn * Forward;
    float beside = FloorMod(std::atan2(ahead.x, ahead.z) * RadiansToDegrees, Quarter);
    return std::min(beside, Quarter - beside) > 0.5f;
}

StructurePlan GridPlanner::Plan(int kind, Vec3 aim, float yaw, StructureId target, int turned) const {
    if (auto above = PlanOnTop(kind, aim, yaw, target)) return *above;
    const Module& piece = *SquareModule(kind);
    StructurePlan plan{.kind = kind,
                       .snapped = true,
                       .hint = std::string(VaelLoc::T("Fits this square")),
                       .module = nullptr,
                       .cell = CellAt(aim)};
    Site site;
    site.up = grid.Center(~plan.cell);
    site.origin = ground.point(site.up);
    site.frame = grid.Upright(site.up);
    site.side = SideOf(yaw);
    auto sample = [&](Vec2 at) {
        float height = GroundAt(site, at);
        site.samples.push_back({at.x, height, at.y});
        site.lowest = std::min(site.lowest, height);
        site.highest = std::max(site.highest, height);
    };
    auto cell = Fit(piece, site.origin, site.frame);
    sample(Vec2(0));
    for (size_t i = 0; i < Sides; i++) {
        for (float part : {0.25f, 0.5f, 0.75f, 0.985f}) sample(cell->polygon[i] * part);
        sample((cell->polygon[i] + cell->polygon[(i + 1) % Sides]) * 0.49f);
    }
    if (const BuiltPiece* gone = piece.Flat() ? TakenFrom(plan.cell) : nullptr)
        site.lift = Dot(gone->position - site.origin, site.up);
    else if (!LineUp(plan, piece, site, turned))
        LieOnGround(piece, site);
    plan.position = site.origin + site.up * site.lift;
    plan.rotation = site.frame * TurnOf(site.side);
    plan.module = Fit(piece, plan.position, plan.rotation);
    return plan;
}

/// The foundation that was removed from this cell although walls or machines stayed there, or null. The next
/// foundation takes its place, whatever the height of the neighbours. If only machines stayed, it is
/// forgotten after a minute.
const BuiltPiece* GridPlanner::TakenFrom(int cell) const {
    auto found = std::ranges::find_if(base.anchors, [&](const BuiltPiece& gone) {
        const Module* piece = SquareModule(gone.kind);
        return !gone.support && piece && piece->Flat() && CellAt(gone.position) == cell &&
               !OffGrid(*piece, gone.position, gone.rotation) &&
               std::ranges::any_of(base.pieces, [&](auto& piece) { return StayedOn(gone, piece); }) &&
               std::ranges::none_of(base.pieces, [&](auto& piece) { // another one lies there already
                   return SquareModule(piece.kind) && Distance(piece.position, gone.position) < SameCorner;
               });
    });
    return found == base.anchors.end() ? nullptr : &*found;
}

float GridPlanner::GroundAt(const Site& site, Vec2 at) const {
    Vec3 place = site.origin + site.frame * OnPlane(at);
    return Dot(ground.point(Normalize(place)) - site.origin, site.up);
}

std::optional<StructurePlan> GridPlanner::PlanOnTop(int kind, Vec3 aim, float yaw, StructureId target) const {
    const BuiltPiece* below = base.Find(target);
    if (!below || !SquareModule(below->kind) || !below->module || !below->module->Flat()) return {};
    if (below->Placed().ToLocal(aim).y <= below->module->high - 0.3f) return {};
    const Module& piece = *SquareModule(kind);
    StructurePlan plan{.kind = kind,
                       .support = target,
                       .snapped = true,
                       .hint = VaelLoc::F("Stacked on {0}", NameOf(below->kind)),
                       .module = nullptr,
                       .cell = CellAt(below->position)};
    plan.position = below->position + below->Placed().Up() * below->module->high;
    bool free = OffGrid(*SquareModule(below->kind), below->position, below->rotation);
    plan.rotation = (free ? below->rotation : grid.Upright(grid.Center(~plan.cell))) * TurnOf(SideOf(yaw));
    plan.module = free ? BuildCatalogue::Find(kind)->module : Fit(piece, plan.position, plan.rotation);
    return plan;
}

/// Finds a side on which the piece's edge continues a neighbour's. A floor that a hill would bury there is
/// lifted in steps of its own height.
bool GridPlanner::LineUp(StructurePlan& plan, const Module& piece, Site& site, int turned) const {
    std::vector<const BuiltPiece*> neighbours;
    for (const BuiltPiece& other : base.pieces) {
        Vec3 way = other.position - site.origin;
        if (LengthSquared(way) <= NeighboursWithin * NeighboursWithin &&
            Length(ProjectOnPlane(way, site.up)) <= SharesCorner && other.module &&
            SquareModule(other.kind) && CellAt(other.position) != plan.cell)
            neighbours.push_back(&other);
    }
    float clear = site.Clear(piece);
    bool found = false;
    std::vector<Site::Way> ways; // those that a ramp could take
    // The side that the player chose comes first
    for (int turn = 0; turn < Sides; turn++) {
        int side = FloorMod(site.side + (turned < 0 ? -turn : turn), Sides);
        Quat rotation = site.frame * TurnOf(side);
        auto fitted = Fit(piece, site.origin, rotation);
        for (size_t i = 0; i < Sides; i++) {
            std::array edge{fitted->surface[i], fitted->surface[(i + 1) % Sides]};
            for (const BuiltPiece* other : neighbours) {
                std::optional<float> lift = site.InLine(edge, rotation, *other);
                if (!lift) continue;
                if (!piece.Flat() && !turned) {
                    ways.push_back({side, *lift, other});
                    continue;
                }
                if (!piece.Flat() || clear - *lift <= MostBuriedInLine) {
                    site.side = side;
                    site.lift = *lift;
                    plan.hint = VaelLoc::F("Lines up with the neighbouring {0}", NameOf(other->kind));
                    return true;
                }
                if (found) continue;
                found = true;
                site.lift = *lift + std::ceil((clear + AboveGround - *lift) / piece.high) * piece.high;
                plan.hint = VaelLoc::T("Higher than its neighbour, like the ground here");
            }
        }
    }
    if (ways.empty()) return found;
    const Site::Way& best = site.BestWay(piece, ways);
    site.side = best.side;
    site.lift = best.lift;
    plan.hint = VaelLoc::F("Lines up with the neighbouring {0}", NameOf(best.to->kind));
    return true;
}

void GridPlanner::LieOnGround(const Module& piece, Site& site) const {
    site.lift = site.lowest - Sunk;
    float clear = site.Clear(*Fit(piece, site.origin, site.frame * TurnOf(site.side)));
    // On a hillside, a floor is lifted out of the ground. Ramps and stairs rise by at most `MostLift`.
    if (piece.Flat()) {
        site.lift = std::max(site.lift, clear + AboveGround);
        float highest = -1e30f;
        for (float x : {-Beside, 0.0f, Beside}) {
            for (float z : {-Beside, 0.0f, Beside}) highest = std::max(highest, GroundAt(site, {x, z}));
        }
        float rise = highest - piece.high + AboveGround - site.lift;
        // On a steeper hillside, its neighbours couldn't line up anyway.
        if (rise > 0 && rise <= MostRise) site.lift += rise;
    } else if (clear - MostBuried > site.lift && clear - MostBuried <= site.lowest + MostLift) {
        site.lift = clear - MostBuried;
    }
}
