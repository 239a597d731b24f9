#include "world/conveyors/BeltPlanner.h"
#include "engine/maths/Rotation.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "rules/building/PieceOverlap.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/capsules/CollectorPlan.h"
#include "rules/conveyors/BeltObstacles.h"
#include "rules/numbers/Layers.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/BeltMark.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"
#include "world/save/WorldProgress.h"

#include <algorithm>

namespace {

// Metres. A belt crosses itself, or the other belt of its detour, where the middle lines come closer than
// `CrossWidth`. Courses are checked every `CrossStep`.
constexpr float CrossWidth = 0.96f, CrossStep = 0.25f;
constexpr float JointLength = 1.2f; // metres from a joint within which a belt may touch what it joins
constexpr float Underside = 0.21f, MayDip = 0.03f;
using Solid = VaelConveyorMesh::Solid;
constexpr float IntakeWall = 1; // metres from a station's intake within which a belt may touch the wall

// If one belt can't lead from start to end, two may make a detour. They may meet at these shares of the
// straight line between the ends, and this many metres to its side.
constexpr float Along[] = {0.5f, 0.35f, 0.65f};
constexpr float Aside[] = {0, 1.5f, -1.5f, 3, -3, 4.5f, -4.5f, 6, -6};
constexpr float AsidePenalty = 0.15f; // metres that a route counts as longer for each metre to the side
constexpr size_t MostTried = 8;

Vec3 Flat(Vec3 v, Vec3 up) { return v - up * Dot(v, up); }

std::vector<Vec3> Sample(const VaelConveyorPath& course, float from, float to) {
    std::vector<Vec3> points;
    if (to < from) return points;
    int count = std::max(1, int(std::ceil((to - from) / CrossStep)));
    for (int i = 0; i <= count; i++)
        points.push_back(course.Point(from + (to - from) * float(i) / float(count)));
    return points;
}

bool CrossesItself(const VaelConveyorPath& course) {
    if (course.Length() < 2.5f) return false;
    std::vector<Vec3> points = Sample(course, 0, course.Length());
    auto apart = size_t(std::ceil(2 * float(points.size() - 1) / course.Length()));
    for (size_t i = 0; i < points.size(); i++) {
        for (size_t j = i + apart; j < points.size(); j++) {
            if (LengthSquared(points[i] - points[j]) < CrossWidth * CrossWidth) return true;
        }
    }
    return false;
}

/// Whether two joined belts cross anywhere but at their joint.
bool PathsCross(const VaelConveyorPath& first, const VaelConveyorPath& second) {
    std::vector<Vec3> others = Sample(second, JointLength, second.Length());
    for (Vec3 point : Sample(first, 0, first.Length() - JointLength)) {
        for (Vec3 other : others) {
            if (LengthSquared(point - other) < CrossWidth * CrossWidth) return true;
        }
    }
    return false;
}

/// "A" for a port that is called "IN_A".
std::string_view SuffixOf(std::string_view name) {
    return name.size() > 1 && name[name.size() - 2] == '_' ? name.substr(name.size() - 1) : "";
}

int SlicesOf(const VaelConveyorPath& course) { return std::max(1, int(std::ceil(2 * course.Length()))); }

} // namespace

/// A short length of a belt's body, or one of its supports, as a box.
struct BeltPlanner::Slice {
    Vec3 point; ///< on the belt's course
    Vec3 centre, size;
    Quat rotation;

    static std::vector<Slice> Cut(const VaelConveyorPath& course, int count) {
        std::vector<Slice> slices;
        float length = course.Length() / float(count);
        for (int i = 0; i < count; i++) {
            auto pose = course.Frame(length * (float(i) + 0.5f));
            slices.push_back({pose.position,
                              pose.position - pose.up * Solid::Below,
                              {Solid::Width, Solid::Height, length + 0.02f},
                              Look(pose.forward, pose.up)});
        }
        return slices;
    }
    bool Meets(const Slice& other) const {
        float reach = (Length(size) + Length(other.size)) / 2;
        return LengthSquared(centre - other.centre) < reach * reach &&
               PieceOverlap::Boxes({centre, size}, rotation, {other.centre, other.size}, other.rotation);
    }
};

BeltPlanner::BeltPlanner(const VaelWorld& world)
    : world(world), belts(world.belts), kit(VaelConveyorKit::Load()) {}

// Ports

std::string BeltPlanner::LabelOf(const WorldBelts::Port& port, std::string_view name) const {
    const VaelDepotSnapshot* structure = world.structures.Find(port.structure);
    const VaelDepotBuildDefinition* definition = structure ? BuildCatalogue::Find(structure->kind) : nullptr;
    std::string_view machine = definition ? VaelLoc::T(definition->displayName) : VaelLoc::T("Machine");
    std::string_view suffix = SuffixOf(name);
    if (suffix.empty())
        return port.output ? VaelLoc::F("{0} output", machine) : VaelLoc::F("{0} input", machine);
    return port.output ? VaelLoc::F("{0} output {1}", machine, suffix)
                       : VaelLoc::F("{0} input {1}", machine, suffix);
}

bool BeltPlanner::Occupied(const WorldBelts::Port& port) const {
    BeltId other = port.output ? belts.BeltStartingAt(port.position) : belts.BeltEndingAt(port.position);
    if (other && other != port.belt) return true;
    return port.belt && (belts.PortAt(port.position, !port.output).machine ||
                         (port.output && world.stations.IntakeAt(port.position, WorldBelts::PortTolerance)));
}

void BeltPlanner::Ports(Vec3 near, float radius, std::vector<WorldBelts::Port>& found) const {
    found.clear();
    for (const WorldStations::Station& station : world.stations.All()) {
        for (const collector_plan::Intake& intake : collector_plan::Intakes) {
            Vec3 place = station.ToWorld(intake.place);
            if (Distance(place, near) > radius) continue;
            found.push_back({.position = place,
                             .direction = station.rotation * -intake.out,
                             .station = true,
                             .label = std::string(VaelLoc::T("Collector intake"))});
        }
    }
    std::vector<StructureId> machines;
    belts.MachinesNear(near, radius + 8, machines);
    for (StructureId id : machines) {
        for (const WorldStructures::Port& port : world.structures.PortsOf(*world.structures.Find(id))) {
            found.push_back({.position = port.position,
                             .direction = Normalize(port.direction),
                             .output = port.output,
                             .structure = id});
            found.back().label = LabelOf(found.back(), port.name);
        }
    }
    std::vector<BeltId> around;
    belts.BeltsNear(near, radius, around);
    for (BeltId id : around) {
        const VaelConveyorSnapshot& belt = *belts.Find(id);
        if (Distance(belt.start, near) > radius && Distance(belt.end, near) > radius) continue;
        found.push_back({.position = belt.start,
                         .direction = belt.startDirection,
                         .belt = id,
                         .label = std::string(VaelLoc::T("Belt start"))});
        found.push_back({.position = belt.end,
                         .direction = belt.endDirection,
                         .output = true,
                         .belt = id,
                         .label = std::string(VaelLoc::T("Belt end"))});
    }
    for (WorldBelts::Port& port : found) port.occupied = Occupied(port);
}

// Checks

VaelConveyorPath BeltPlanner::Course(const BeltPlan& plan) const {
    auto up = [&](Vec3 wanted, Vec3 point, bool output) {
        if (LengthSquared(wanted) >= 1e-10f) return wanted;
        const VaelDepotSnapshot* machine = world.structures.Find(belts.PortAt(point, output).machine);
        return machine ? world.structures.PoseOf(*machine).rotation * Up : Vec3(0);
    };
    return {plan.start,
            plan.startDirection,
            plan.end,
            plan.endDirection,
            Vec3(0),
            up(plan.startUp, plan.start, true),
            up(plan.endUp, plan.end, false)};
}

bool BeltPlanner::DipsIntoGround(const VaelConveyorPath& course) const {
    for (float at = 0; at <= course.Length(); at += CrossStep) {
        auto pose = course.Frame(at);
        Vec3 under = pose.position - pose.up * Underside;
        if (Length(under) - world.ground.MeshGround(Normalize(under)) < -MayDip) return true;
    }
    return false;
}

bool BeltPlanner::CrossesBelts(const BeltPlan& plan, const VaelConveyorPath& course,
                               const std::vector<Slice>& slices) const {
    std::vector<BeltId> near;
    belts.BeltsNear(course.Point(course.Length() / 2), course.Length() / 2 + 1, near);
    for (BeltId id : near) {
        if (id == plan.replaces) continue;
        const VaelConveyorSnapshot& other = *belts.Find(id);
        const VaelConveyorPath& otherCourse = *belts.Path(BeltWay(id));
        bool before = id == plan.startBelt || Distance(other.end, plan.start) < WorldBelts::PortTolerance,
             after = id == plan.endBelt || Distance(other.start, plan.end) < WorldBelts::PortTolerance;
        float turn = Angle(otherCourse.Frame(0).forward, otherCourse.Frame(otherCourse.Length()).forward);
        std::vector<Slice> others =
            Slice::Cut(otherCourse, std::max({1, int(std::ceil(otherCourse.Length() / Solid::PieceLength)),
                                              int(std::ceil(turn / Solid::PieceTurn))}));
        for (float at : VaelConveyorMesh::SupportDistances(*kit, otherCourse.Length())) {
            auto pose = otherCourse.Frame(at);
            float depth = belts.SupportGround(id, pose.position).value_or(0);
            others.push_back({pose.position,
                              pose.position - pose.up * (depth / 2),
                              {Solid::SupportWidth, depth, VaelConveyorMesh::SupportDepth(*kit)},
                              Look(pose.forward, pose.up)});
        }
        for (const Slice& slice : slices) {
            if ((before && Distance(slice.point, plan.start) < JointLength) ||
                (after && Distance(slice.point, plan.end) < JointLength))
                continue;
            if (std::ranges::any_of(others, [&](const Slice& one) { return slice.Meets(one); })) return true;
        }
    }
    return false;
}

bool BeltPlanner::MeetsStructures(const BeltPlan& plan, const VaelConveyorPath& course,
                                  const std::vector<Slice>& slices) const {
    StructureId from = plan.startStructure ? plan.startStructure : belts.PortAt(plan.start, true).machine,
                to = plan.endStructure ? plan.endStructure : belts.PortAt(plan.end, false).machine;
    bool meets = false;
    belts.StructuresNear(
        course.Point(course.Length() / 2), course.Length() / 2 + 1, [&](const BuiltPiece& piece) {
            StructureId id = piece.id;
            meets = meets || std::ranges::any_of(slices, [&](const Slice& slice) {
                        if ((id == from && Distance(slice.point, plan.start) < JointLength) ||
                            (id == to && Distance(slice.point, plan.end) < JointLength))
                            return false;
                        return StandsIn(piece, slice.centre, slice.size, slice.rotation);
                    });
        });
    return meets;
}

Answer BeltPlanner::CheckThings(const VaelConveyorPath& course) const {
    bool feedsStation = world.stations.IntakeAt(course.End(), WorldBelts::PortTolerance);
    auto isPlayer = [&](const Collider& collider) {
        const Body* body = collider.AttachedBody();
        return body && std::ranges::any_of(world.ground.Observers(),
                                           [&](auto& observer) { return observer.Get() == &body->Object(); });
    };
    for (const Slice& slice : Slice::Cut(course, SlicesOf(course))) {
        bool atIntake = feedsStation && Distance(slice.point, course.End()) < IntakeWall;
        Collider* met = nullptr;
        auto box = QueryShape::Box(DVec3(slice.centre), slice.size * 0.5f, slice.rotation);
        int count = Overlap(box, {&met, 1}, {.layers = ~0u}, [&](const Collider& collider) {
            SceneObject& object = collider.Object();
            if (object.Layer() == layer::NeverHit) return isPlayer(collider);
            return !world.ground.IsTerrainCollider(collider) && !StructureMark::Of(object) &&
                   !BeltMark::Of(object) && !(atIntake && !collider.AttachedBody());
        });
        if (count > 0)
            return Answer::No(isPlayer(*met) ? VaelLoc::T("Blocked by a player.")
                                             : VaelLoc::T("Blocked by an object."));
    }
    return Answer::Yes();
}

Answer BeltPlanner::CheckCourse(const BeltPlan& plan, const VaelConveyorPath& course,
                                std::optional<Vec3> here, bool* routable) const {
    if (!kit) return Answer::No(VaelLoc::T("Conveyor unavailable."));
    float length = course.Length();
    if (length < kit->minLength) return Answer::No(VaelLoc::T("Too short."));
    if (length > kit->maxLength)
        return Answer::No(VaelLoc::F("Too long: belts are up to {0:0} m.", kit->maxLength));
    if (here &&
        !(Distance(plan.start, *here) <= WorldBelts::Reach && Distance(plan.end, *here) <= WorldBelts::Reach))
        return Answer::No(VaelLoc::T("Move closer to build this belt."));
    if (routable) *routable = true; // a detour may avoid all that follows
    VaelConveyorPath::Bends bends = course.Shape();
    if (bends.steepest > kit->maxSlope)
        return Answer::No(VaelLoc::F("Too steep: {0:0}° (max {1:0}°).", bends.steepest, kit->maxSlope));
    if (bends.tightest < kit->minRadius) return Answer::No(VaelLoc::T("Turn too tight: give it more room."));
    if (CrossesItself(course)) return Answer::No(VaelLoc::T("The belt would cross itself."));
    if (DipsIntoGround(course)) return Answer::No(VaelLoc::T("The belt would dip into the ground."));
    std::vector<Slice> slices = Slice::Cut(course, SlicesOf(course));
    if (CrossesBelts(plan, course, slices)) return Answer::No(VaelLoc::T("Crosses another conveyor."));
    if (Answer free = world.landmarks.InTheWay(course); !free) return free;
    if (MeetsStructures(plan, course, slices)) return Answer::No(VaelLoc::T("Blocked by a structure."));
    return Answer::Yes();
}

bool BeltPlanner::Taken(const BeltPlan& plan) const {
    BeltId starts = belts.BeltStartingAt(plan.start), ends = belts.BeltEndingAt(plan.end);
    return (starts && starts != plan.replaces) || (ends && ends != plan.replaces);
}

WorldBelts::Verdict BeltPlanner::Check(const BeltPlan& plan, Vec3 here) const {
    WorldBelts::Verdict verdict{.answer = Answer::No(VaelLoc::T("Conveyor unavailable."))};
    auto finite = [](Vec3 v) { return std::isfinite(LengthSquared(v)); };
    if (!kit || !finite(plan.start) || !finite(plan.end) || !finite(plan.startDirection) ||
        !finite(plan.endDirection) || LengthSquared(plan.startDirection) < 0.5f ||
        LengthSquared(plan.endDirection) < 0.5f)
        return verdict;
    verdict.course = Course(plan);
    verdict.price = kit->Price(verdict.course->Length());
    verdict.answer = CheckCourse(plan, *verdict.course, here, &verdict.routable);
    if (verdict.answer) verdict.answer = CheckThings(*verdict.course);
    if (!verdict.answer) return verdict;
    verdict.routable = false;
    if (!world.progress.MayChange())
        verdict.answer = Answer::No(VaelLoc::T("Save unavailable. Building is paused."));
    else if (world.money.Balance() < verdict.price)
        verdict.answer = Answer::No(VaelLoc::T("Not enough money."));
    else if (Taken(plan))
        verdict.answer = Answer::No(VaelLoc::T("That connection is already in use."));
    else
        verdict.answer = Answer::Yes(VaelLoc::T("Ready to build"));
    return verdict;
}

// Detours

/// Where two belts could meet.
struct BeltPlanner::Joint {
    /// The detour's metres, and `AsidePenalty` for each metre to the side; −1 for a U-turn. The lowest is
    /// tried first.
    float score;
    Vec3 point, direction;
};

std::vector<BeltPlanner::Joint> BeltPlanner::Joints(const BeltPlan& plan) const {
    std::vector<Joint> joints;
    float startRadius = Length(plan.start), endRadius = Length(plan.end);
    Vec3 middle = (plan.start + plan.end) * 0.5f, up = Normalize(middle), span = plan.end - plan.start,
         flat = Flat(span, up);
    if (Length(flat) < 0.5f) return joints;
    Vec3 along = Normalize(flat), side = Cross(up, along);

    Vec3 out = Normalize(Flat(plan.startDirection, up)), in = Normalize(Flat(plan.endDirection, up));
    if (Dot(out, in) < -0.97f && std::abs(Dot(along, out)) < 0.25f) { // a U-turn
        float ahead = Dot(span, out);
        Vec3 apex = Normalize(middle + out * (Length(flat) / 2 + std::max(0.0f, ahead) - ahead / 2));
        joints.push_back({-1, apex * ((startRadius + endRadius) / 2), Normalize(Flat(along, apex))});
    }
    for (float t : Along) {
        float radius = startRadius + (endRadius - startRadius) * t;
        for (float aside : Aside) {
            Vec3 n = Normalize(plan.start + span * t + side * aside);
            float height = radius;
            if (std::optional<float> clear = belts.BeltGround(n * (radius + 4)))
                height = std::max(radius, radius + 4 - *clear + kit->minHeight);
            std::vector<Vec3> ways;
            for (Vec3 way : {along, plan.startDirection, plan.endDirection, side, -side,
                             plan.startDirection + plan.endDirection}) {
                way = Flat(way, n);
                if (LengthSquared(way) < 0.01f) continue;
                way = Normalize(way);
                if (std::ranges::none_of(ways, [&](Vec3 other) { return Dot(way, other) > 0.996f; }))
                    ways.push_back(way);
            }
            for (Vec3 way : ways) {
                float length = 0;
                auto fits = [&](const VaelConveyorPath& course) {
                    length += course.Length();
                    if (course.Length() < kit->minLength || course.Length() > kit->maxLength) return false;
                    auto bends = course.QuickShape();
                    return bends.steepest <= kit->maxSlope - 1 && bends.tightest >= kit->minRadius + 0.05f;
                };
                if (fits({plan.start, plan.startDirection, n * height, way, Vec3(0)}) &&
                    fits({n * height, way, plan.end, plan.endDirection, Vec3(0)}))
                    joints.push_back({length + AsidePenalty * std::abs(aside), n * height, way});
            }
        }
    }
    std::ranges::stable_sort(joints, {}, &Joint::score);
    return joints;
}

std::vector<BeltPlan> BeltPlanner::Route(const BeltPlan& plan, Vec3 here) const {
    if (!kit) return {};
    std::vector<Joint> joints = Joints(plan);
    if (joints.size() > MostTried) joints.resize(MostTried);
    for (const Joint& joint : joints) {
        BeltPlan first{.start = plan.start,
                       .startDirection = plan.startDirection,
                       .end = joint.point,
                       .endDirection = joint.direction,
                       .startUp = plan.startUp,
                       .startStructure = plan.startStructure,
                       .startBelt = plan.startBelt};
        BeltPlan second{.start = joint.point,
                        .startDirection = joint.direction,
                        .end = plan.end,
                        .endDirection = plan.endDirection,
                        .endUp = plan.endUp,
                        .endStructure = plan.endStructure,
                        .endBelt = plan.endBelt,
                        .endAtStation = plan.endAtStation};
        WorldBelts::Verdict one = Check(first, here);
        if (!one.answer) continue;
        WorldBelts::Verdict two = Check(second, here);
        if (two.answer && !PathsCross(*one.course, *two.course) &&
            world.money.Balance() >= one.price + two.price)
            return {first, second};
    }
    return {};
}
