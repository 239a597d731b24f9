#include "world/robots/RobotSite.h"
#include "engine/core/Time.h"
#include "rules/building/FoundationPiers.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/conveyors/BeltObstacles.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/places/CubeSphere.h"
#include "rules/regions/VaelRegions.h"
#include "rules/robots/RobotSpec.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"
#include "world/robots/WorldRobots.h"

#include <algorithm>
#include <cmath>

namespace {

using Solid = VaelConveyorMesh::Solid;

// Metres
constexpr float Step = 0.55f;    // the highest edge of a floor that a robot drives over
constexpr float HeadRoom = 0.1f; // free height that a robot needs above itself
// Widths of the strips round structures and round docks that robots can't clean
constexpr float StructureCover = 0.12f, DockCover = 0.35f;
// Radius of the obstacles that stand for a low belt, and how far a belt reaches below its surface
constexpr float BeltRadius = 0.5f, BeltDepth = 0.21f;
// Distance between these obstacles, and how far beside a belt the ground is checked
constexpr float BeltLook = 0.6f, BesideBelt = 1;
constexpr float GroundLook = 2.4f; // between height checks below a belt, which take the most time
constexpr float FlagRadius = 0.5f;
constexpr float HexInner = 0.433f; // a hexagon's inner radius, as a share of its width from corner to corner
constexpr float Square = 4;        // side of the squares by which obstacles are sorted
constexpr float DropFrom = 1.2f;   // height above a point from which `Ground` looks down for a floor

/// The distance from the moon's centre to a piece's top, in metres.
float TopOf(const BuiltPiece& piece) {
    PieceOverlap::Box box = BoundsOf(piece);
    return Length(piece.Placed().ToWorld(box.centre)) + box.size.y / 2;
}

} // namespace

float RobotSite::Thing::Distance(Vec2 point) const {
    Vec2 off = point - at;
    Vec2 local(std::abs(off.x * along.y - off.y * along.x), std::abs(Dot(off, along)));
    return Length(glm::max(local - half, Vec2(0)));
}

void RobotSite::Cover(const GroundPlane& ground, float metres) {
    plane = ground;
    reach = metres;
    things.clear();
    met.clear();
    FindBoulders();
    Gather();
}

void RobotSite::FindBoulders() {
    constexpr auto Layer = VaelScatterField::Boulder;
    const VaelScatterField& rocks = world.ground.Terrain()->scatter;
    if (!rocks.Enabled()) return;
    for (int face = 0; face < 6; face++) {
        Vec2 low(2), high(-1);
        for (Vec2 corner : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, -1), Vec2(1, 1)}) {
            auto place = FaceUV(plane.Direction(corner * (reach + VaelScatterField::MaxBoulderWidth)), face);
            if (place) {
                low = glm::min(low, *place);
                high = glm::max(high, *place);
            }
        }
        int cells = rocks.CellsPerFace(Layer);
        auto cell = [&](float place) { return Clamp(FloorToInt(place * float(cells)), -1, cells); };
        for (int y = std::max(cell(low.y), 0); y <= std::min(cell(high.y), cells - 1); y++) {
            for (int x = std::max(cell(low.x), 0); x <= std::min(cell(high.x), cells - 1); x++) {
                auto rock = rocks.TryRock(Layer, face, x, y);
                if (rock)
                    things.push_back({.at = plane.Flat(rock->direction),
                                      .radius = rock->width / 2,
                                      .cover = rock->width * VaelScatterField::FootprintShare});
            }
        }
    }
    boulders = things.size();
}

void RobotSite::Gather() {
    things.resize(boulders);
    decks.clear();
    yielding.clear();
    const BuiltPiece* home = world.structures.Base().Find(dock);
    dockFloor = home && Reaches(home->position) && FloorUnder(*home) ? Length(home->position) : 0;
    Vec3 middle = plane.Direction(Vec2(0)) * world.ground.MeshGround(plane.Direction(Vec2(0)));
    world.belts.StructuresNear(middle, reach, [&](const BuiltPiece& piece) { Add(piece); });
    AddBelts();
    AddSights();
    Sort();
}

/// Returns the floor that carries a piece: its support or, if that is gone or not on record, the floor that
/// lies there now. Null if there is none.
const BuiltPiece* RobotSite::FloorUnder(const BuiltPiece& piece) const {
    const BuiltBase& base = world.structures.Base();
    const BuiltPiece* floor = base.Find(piece.support);
    if (floor) return floor;
    // Also finds a removed floor on which parts of a building or railings still rest.
    const BuiltPiece* gone = base.FindSupport(piece.support);
    Vec3 place = gone ? Normalize(gone->position) * TopOf(*gone) : piece.position;
    Vec3 above = place + Normalize(place) * (Step / 2);
    world.belts.StructuresNear(above, Step, [&](const BuiltPiece& other) {
        bool deck = other.module && other.module->Deck() && other.id != piece.id;
        if (deck && DropOnto(other, above) < Step) floor = &other;
    });
    return floor;
}

bool RobotSite::Reaches(Vec3 place) const {
    Vec2 at = glm::abs(plane.Flat(place));
    return std::max(at.x, at.y) < reach + Square;
}

float RobotSite::Above(Vec3 point) const { return world.robots.AboveGround(point); }

/// Whether a floor lies less than a step above or below the floor of the dock.
bool RobotSite::Level(const BuiltPiece* floor) const {
    return floor && floor->module && floor->module->Deck() && std::abs(TopOf(*floor) - dockFloor) < Step;
}

void RobotSite::Add(const BuiltPiece& piece) {
    PieceOverlap::Box box = BoundsOf(piece);
    Vec3 middle = piece.Placed().ToWorld(box.centre);
    Vec2 at = plane.Flat(middle), along = plane.Way(piece.rotation * Forward);
    Vec2 half = Vec2(box.size.x, box.size.z) / 2.0f;
    if (const RobotSpec* spec = RobotSpec::Of(piece.kind)) {
        things.push_back({.at = at, .radius = spec->apothem, .cover = spec->apothem + DockCover});
        half.y /= 2; // the rear half, where the store is
        things.push_back({at - along * half.y, along, half, 0, StructureCover});
        return;
    }
    const BuiltPiece* floor = OnFloor() && (piece.support || !piece.module) ? FloorUnder(piece) : nullptr;
    bool deck = piece.module && piece.module->Deck();
    float overFloor = Length(middle) - dockFloor;
    // A freely placed piece has no floor on record, so its height tells whether it stands on the dock's
    // floor.
    bool freely = piece.module && !deck && !piece.support && std::abs(overFloor - box.size.y / 2) < Step;
    bool inside = freely || Level(floor);
    float above = freely ? overFloor : inside ? Length(middle) - TopOf(*floor) : Above(middle);
    if (Level(&piece) || (deck && above + box.size.y / 2 < Step)) {
        decks.push_back(piece);
        yielding.push_back(piece.id);
        return;
    }
    // Floors that the robot can drive onto were dealt with above. If its dock stands on a floor, it goes
    // round all other concrete floors, however high they are.
    bool otherFloor = OnFloor() && deck && piece.module->Concrete();
    if (above - box.size.y / 2 > height + HeadRoom && !otherFloor) { // only its supports are in the way
        for (const PieceOverlap::Box& pier : PiersOf(piece.module.get(), piece.support))
            things.push_back({plane.Flat(piece.Placed().ToWorld(pier.centre)), along,
                              Vec2(pier.size.x, pier.size.z) / 2.0f, 0, StructureCover});
        return;
    }
    if (inside || (otherFloor && TopOf(piece) > dockFloor)) yielding.push_back(piece.id);
    bool rail = piece.module && piece.module->shape == VaelFoundationModule::Shape::EdgeRail;
    int firm = !inside && !otherFloor ? Firm : rail ? 0 : piece.module ? 1 : 2;
    // Robots fit through a sliding door: only the walls on both sides of it are obstacles.
    if (inside && piece.module && piece.module->slidingDoor) {
        half.x = (half.x - widest) / 2;
        Vec2 aside = Vec2(along.y, -along.x) * (half.x + widest);
        things.push_back({at - aside, along, half, 0, StructureCover, firm});
        at += aside;
    }
    things.push_back({at, along, half, 0, StructureCover, firm});
}

/// Adds the belts' supports, and the places where belts run low over the ground.
void RobotSite::AddBelts() {
    std::vector<BeltId> belts;
    std::shared_ptr<const VaelConveyorKit> kit = VaelConveyorKit::Load();
    Vec2 leg = kit ? Vec2(Solid::SupportWidth, VaelConveyorMesh::SupportDepth(*kit)) / 2.0f : Vec2(0);
    Vec3 up = plane.Direction(Vec2(0));
    world.belts.BeltsNear(up * world.ground.MeshGround(up), reach, belts);
    float wanted = height + HeadRoom + BeltDepth;
    std::vector<float> rooms; // heights above the ground at regular distances along one belt
    for (BeltId belt : belts) {
        const VaelConveyorPath& course = *world.belts.Path(BeltWay(belt));
        if (kit) {
            for (float at : VaelConveyorMesh::SupportDistances(*kit, course.Length())) {
                auto here = course.Frame(at);
                things.push_back(
                    {plane.Flat(here.position), plane.Way(here.forward), leg, 0, StructureCover});
            }
        }
        // Returns how high the belt is above the ground. Higher ground beside the belt counts too, since a
        // robot there would hit the belt.
        auto room = [&](float at) {
            auto here = course.Frame(at);
            float above = Above(here.position);
            if (above < wanted) return above;
            Vec3 aside = here.right * BesideBelt;
            float least = std::min(Above(here.position + aside), Above(here.position - aside));
            return std::min(above, std::max(least, 0.0f));
        };
        float length = std::max(course.Length(), BeltLook);
        int parts = int(std::ceil(length / GroundLook));
        float part = length / float(parts);
        rooms.clear();
        for (int i = 0; i <= parts; i++) rooms.push_back(room(part * float(i)));
        for (float at = 0; at < length + BeltLook; at += BeltLook) {
            float place = std::min(at, length) / part;
            size_t i = std::min(size_t(place), rooms.size() - 2);
            float above = Lerp(rooms[i], rooms[i + 1], place - float(i));
            if (above < wanted && above > -BeltDepth)
                things.push_back(
                    {.at = plane.Flat(course.Point(at)), .radius = BeltRadius, .cover = BeltRadius});
        }
    }
}

/// Adds stations, flags and survey sites.
void RobotSite::AddSights() {
    auto add = [&](Vec3 direction, float radius) {
        Vec2 at = plane.Flat(direction);
        bool near = Dot(direction, plane.Direction(Vec2(0))) > 0.9f && Length(at) < 1.5f * reach + radius;
        if (near) things.push_back({.at = at, .radius = radius, .cover = radius});
    };
    const VaelRegions& regions = *world.sections.Regions();
    for (const WorldStations::Station& station : world.stations.All()) {
        for (int cell : station.cells)
            add(regions.Centers()[size_t(cell)], regions.ActualDiameter() * HexInner);
    }
    for (const VaelLandmark& one : VaelLandmarks::All()) {
        if (world.landmarks.IsThere(one.index))
            add(world.landmarks.Direction(one.index), one.IsSite() ? one.radius : FlagRadius);
    }
}

void RobotSite::Sort() {
    squares = int(2 * reach / Square) + 1;
    auto around = [&](const Thing& thing, auto&& found) {
        float wide = Length(thing.half) + std::max(thing.radius + widest, thing.cover);
        IVec2 low(glm::floor((thing.at - wide + reach) / Square)),
            high(glm::floor((thing.at + wide + reach) / Square));
        for (int y = std::max(low.y, 0); y <= std::min(high.y, squares - 1); y++) {
            for (int x = std::max(low.x, 0); x <= std::min(high.x, squares - 1); x++)
                found(size_t(x + y * squares));
        }
    };
    begins.assign(size_t(squares) * size_t(squares) + 1, 0);
    for (const Thing& thing : things) around(thing, [&](size_t square) { begins[square + 1]++; });
    for (size_t i = 1; i < begins.size(); i++) begins[i] += begins[i - 1];
    sorted.resize(begins.back());
    std::vector<uint32_t> next(begins);
    for (size_t i = 0; i < std::min<size_t>(things.size(), UINT16_MAX); i++)
        around(things[i], [&](size_t square) { sorted[next[square]++] = uint16_t(i); });
}

std::span<const uint16_t> RobotSite::Near(Vec2 at) const {
    IVec2 square(glm::floor((at + reach) / Square));
    if (square.x < 0 || square.y < 0 || square.x >= squares || square.y >= squares) return {};
    size_t i = size_t(square.x + square.y * squares);
    return std::span(sorted).subspan(begins[i], begins[i + 1] - begins[i]);
}

bool RobotSite::Taken(Vec2 at, float radius, int firm) const {
    for (uint16_t i : Near(at)) {
        if (things[i].firm >= firm && things[i].Distance(at) < things[i].radius + radius) return true;
    }
    return std::ranges::any_of(met, [&](const Met& thing) {
        return thing.until > Time::Now() && Distance(thing.at, at) < thing.radius + radius;
    });
}

bool RobotSite::Covered(Vec2 at) const {
    return std::ranges::any_of(Near(at),
                               [&](uint16_t i) { return things[i].Distance(at) < things[i].cover; });
}

Vec3 RobotSite::Ground(Vec3 point) const {
    Vec3 up = Normalize(point), normal;
    // Far from this player, `Bedrock` is too coarse for crewmates who see the robot close by.
    float best =
        world.ground.IsSolid(up) ? Length(world.ground.Bedrock(up, normal)) : world.ground.MeshGround(up);
    Vec3 above = point + up * DropFrom;
    for (const BuiltPiece& deck : decks) {
        if (LengthSquared(deck.position - point) > 100) continue;
        float drop = DropOnto(deck, above);
        if (drop < 1e3f) best = std::max(best, Length(above) - drop);
    }
    return up * best;
}

bool RobotSite::Yields(StructureId id) const { return std::ranges::find(yielding, id) != yielding.end(); }

void RobotSite::Avoid(Vec2 at, float radius, double until) {
    std::erase_if(met, [](const Met& thing) { return thing.until <= Time::Now(); });
    met.push_back({at, radius, until});
}
