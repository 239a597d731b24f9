#include "play/robots/VaelRobots.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Material.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/building/views/VaelBuildReveal.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/robots/cleaning/RobotWork.h"
#include "rules/records/VaelConveyorSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "services/settings/VaelGameSettings.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldCrewStrokes.h"
#include "world/ground/WorldGround.h"

namespace {

// Metres
constexpr float MadeWithin = 350, DroppedBeyond = 425; // from a player to the dock or the robot
constexpr float SolidWithin = 45;                      // from a player; there, things have colliders
// Robots this near to the player work in every physics step, or in every second one. With less object detail,
// the second distance is shorter.
constexpr float EveryStep = 30, EverySecond = 80;
constexpr uint32_t SeldomSteps = 6; // robots farther away work in one step of so many
constexpr float OutlinesWithin = 45, OutlineHeight = 0.12f, OutlineWidth = 0.06f, OwnOutlineWidth = 0.09f;
constexpr float BesideBorder = 0.25f; // how far to each side of a border to look for dust
constexpr int PointsOnSide = 8;
constexpr Colour AreaColour{0, 0.5f, 1, 0.85f};
constexpr double LookEvery = 0.5;  // seconds between two checks of which docks need a robot
constexpr double SurveyBudget = 1; // milliseconds per frame, for all robots together

/// Draws a hex's border on the visible ground, which sinks while the robot cleans it.
void LayOutline(const VaelWorld& world, int hex, LineRenderer& line) {
    std::vector<Vec3> corners = world.sections.Regions()->Corners(hex);
    line.points.clear();
    for (size_t i = 0; i < corners.size(); i++) {
        Vec3 from = corners[i], to = corners[(i + 1) % corners.size()];
        Vec3 aside = Normalize(Cross(from, to)) * BesideBorder;
        for (int part = 0; part < PointsOnSide; part++) {
            Vec3 up = Normalize(Slerp(from, to, float(part) / PointsOnSide));
            Vec3 normal, ground = world.dust.BedrockPoint(up * world.settings.radius, normal);
            // Where clean ground ends at dust, the lines of both hexes lie on the dust.
            float dust =
                std::max(world.dust.VisibleHeight(ground + aside), world.dust.VisibleHeight(ground - aside));
            line.points.push_back(ground + up * (dust + OutlineHeight));
        }
    }
}

/// Draws the borders of an area's hexes on the ground.
SceneObject& MakeOutlines(const VaelWorld& world, std::span<const int> area, SceneObject& parent) {
    static const auto material = std::make_shared<Material>("Line");
    SceneObject& all = SceneObject::Create("Cleaning area", &parent);
    for (int hex : area) {
        auto& line = SceneObject::Create("Cell " + std::to_string(hex), &all).Add<LineRenderer>();
        LayOutline(world, hex, line);
        line.closed = true;
        line.cornerVertices = 2;
        line.width = hex == area.front() ? OwnOutlineWidth : OutlineWidth;
        line.startColour = line.endColour = AreaColour;
        line.SetMaterial(material);
    }
    return all;
}

} // namespace

void VaelRobots::OnStart() {
    world = Object().Get<VaelWorld>();
    for (const VaelDepotSnapshot& structure : world->structures.All()) HearChange(nullptr, &structure);
    world->structures.Changed.Add(this, &VaelRobots::HearChange);
    world->belts.Changed.Add(this, &VaelRobots::LookAtBelt);
    world->robots.Moved.Add(this, &VaelRobots::Hear);
    world->crewStrokes.RobotCleaned.Add(this, &VaelRobots::Puff);
}

VaelRobotVacuum* VaelRobots::Find(StructureId dock) const {
    auto found = rows.find(dock);
    return found == rows.end() ? nullptr : found->second.robot.Get();
}

void VaelRobots::Wake(StructureId dock) {
    VaelRobotVacuum* robot = Find(dock);
    if (robot && robot->Work()) robot->Work()->Wake();
}

void VaelRobots::HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    const VaelDepotSnapshot& structure = after ? *after : *before;
    NoteBuilt(structure.position);
    const RobotSpec* spec = RobotSpec::Of(structure.kind);
    if (!spec) return;
    if (after) {
        rows[structure.id].place = world->structures.PoseOf(structure).position;
        nextLook = 0;
        return;
    }
    auto gone = rows.find(structure.id);
    if (gone == rows.end()) return;
    if (gone->second.outlines) gone->second.outlines->Destroy();
    if (VaelRobotVacuum* robot = gone->second.robot.Get()) VaelBuildReveal::Dissolve(robot->Object());
    rows.erase(gone);
}

void VaelRobots::LookAtBelt(const VaelConveyorSnapshot* before, const VaelConveyorSnapshot* after) {
    const VaelConveyorSnapshot& belt = after ? *after : *before;
    NoteBuilt((belt.start + belt.end) / 2.0f);
}

void VaelRobots::NoteBuilt(Vec3 place) {
    for (auto& [dock, row] : rows) {
        if (!row.robot || !row.robot->Work()) continue;
        row.built |= row.robot->Work()->Map().Site().Reaches(place);
    }
}

// Making and removing robots

bool VaelRobots::Near(const Row& row, float metres) const {
    return world->ground.SomebodyWithin(metres, row.place) ||
           (row.robot && world->ground.SomebodyWithin(metres, row.robot->Object().Position()));
}

bool VaelRobots::Make(StructureId id, Row& row) {
    const VaelDepotSnapshot& dock = *world->structures.Find(id);
    WorldStructures::Pose pose = world->structures.PoseOf(dock);
    RobotHome home{id, dock.owner, RobotSpec::Of(dock.kind), pose.position, pose.rotation};
    auto model = Resources::Load<Template>(home.spec->robot);
    if (!model) return false;
    SceneObject& object = model->Create(&Object());
    row.robot = object.Get<VaelRobotVacuum>();
    row.robot->Setup(*world, home);
    if (world->crew.IsHost()) row.robot->TakeUpWork();
    row.track.Clear();
    row.owed = 0;
    row.built = false;
    return true;
}

void VaelRobots::Drop(StructureId dock, Row& row) {
    row.robot->Object().Destroy();
    row.robot = nullptr;
    if (row.outlines) row.outlines->Destroy();
    row.outlines = nullptr;
    if (world->crew.IsHost()) world->robots.Forget(dock);
}

// In every physics step

void VaelRobots::PhysicsStep() {
    if (rows.empty()) return;
    step++;
    bool host = world->crew.IsHost();
    movers.clear();
    if (host) RobotMover::Find(movers);
    for (auto& [dock, row] : rows) {
        if (host && row.robot)
            movers.push_back({row.robot->Object().Position(), row.robot->Radius(), 0, row.robot.Get(),
                              row.robot->immovable});
    }
    for (auto& [dock, row] : rows) {
        if (!row.robot) continue;
        if (host) {
            row.owed += Time::PhysicsDelta();
            float away = world->ground.DistanceFromView(row.robot->Object().Position());
            bool seldom = away * VaelGameSettings::BeltMotionPixels > EverySecond;
            uint32_t every = away < EveryStep ? 1 : seldom ? SeldomSteps : 2;
            if ((step + uint32_t(dock.value)) % every == 0) Work(dock, row, std::exchange(row.owed, 0.0f));
        } else {
            Follow(row);
        }
        row.robot->Glide();
    }
}

void VaelRobots::Work(StructureId dock, Row& row, float seconds) {
    VaelRobotVacuum& robot = *row.robot;
    RobotWork& work = *robot.Work();
    work.Step(seconds, movers, world->ground.SomebodyWithin(SolidWithin, robot.Object().Position()));
    const RobotDrive& drive = work.Drive();
    robot.Move(drive.ExactPosition(), drive.Rotation(), seconds);
    bool backs = work.Status().state == RobotStatus::State::Entering;
    float speed = backs ? -drive.Speed() : drive.Speed();
    world->robots.Note(
        {work.Status(), {dock, drive.Position(), drive.Rotation(), speed, robot.cleaning, Time::Now()}});
}

// On guests' computers

void VaelRobots::Hear(const WorldRobots::Pose& pose) {
    auto found = rows.find(pose.id);
    if (found == rows.end() || !found->second.robot) return;
    PoseTrack& track = found->second.track;
    track.Add(pose.at, Time::Now(),
              {DVec3(pose.position), Normalize(pose.rotation), pose.rotation * Forward * pose.speed});
    found->second.robot->cleaning = pose.cleaning;
}

/// Shows guests the dust that the host's robots raise.
void VaelRobots::Puff(const CrewStroke& strip) {
    if (VaelRobotVacuum* robot = Find(strip.robot)) robot->Puff(strip);
}

/// Moves a guest's robot to where the host's was a moment ago.
void VaelRobots::Follow(Row& row) {
    if (row.track.Empty()) return;
    PoseTrack::Pose pose = row.track.At(Time::Now());
    constexpr double Jump = 1; // metres; a robot farther from its new pose is put there at once
    if (Distance(pose.position, row.robot->Object().ExactPosition()) > Jump)
        row.robot->Place(pose.position, pose.rotation);
    else
        row.robot->Move(pose.position, pose.rotation, Time::PhysicsDelta());
}

// In every frame

void VaelRobots::Update() {
    if (!world->ground.Ready()) return;
    Survey();
    if (Time::Unscaled() < nextLook) return;
    nextLook = Time::Unscaled() + LookEvery;
    bool made = false; // only one model per frame, since each takes some milliseconds
    for (auto& [dock, row] : rows) {
        if (row.robot && !Near(row, DroppedBeyond))
            Drop(dock, row);
        else if (!row.robot && !made && Near(row, MadeWithin))
            made = Make(dock, row);
        ShowOutlines(dock, row);
    }
    if (made) nextLook = 0;
}

/// Goes on surveying the nearest area whose survey isn't finished. Also looks again, in each frame, at what
/// stands in one area in which something was built or removed.
void VaelRobots::Survey() {
    RobotWork* next = nullptr;
    float nearest = 1e9f;
    bool looked = false;
    for (auto& [dock, row] : rows) {
        RobotWork* work = row.robot ? row.robot->Work() : nullptr;
        if (!work) continue;
        if (row.built && !looked) {
            work->Map().Built();
            row.built = false;
            looked = true;
        }
        float away = work->Map().Ready() ? 1e9f : world->ground.DistanceFromView(row.place);
        if (away < nearest) {
            nearest = away;
            next = work;
        }
    }
    if (next) next->Map().Survey(SurveyBudget);
}

void VaelRobots::ShowOutlines(StructureId dock, Row& row) {
    bool roams = row.robot && row.robot->Home().spec->roams; // the big sweeper, which has no fixed area
    bool visible = row.robot && !roams && !VaelPlayerStats::DisplayHidden() &&
                   world->ground.SomebodyWithin(OutlinesWithin, row.place);
    if (row.outlines) row.outlines->SetActive(visible);
    if (!visible) return;
    std::vector<int> area = world->robots.AreaOf(dock);
    if (area.empty()) return;
    if (!row.outlines) row.outlines = MakeOutlines(*world, area, Object());
    size_t next = size_t(Time::Unscaled() / LookEvery) % area.size(); // one hex at a time
    LayOutline(*world, area[next], *row.outlines->Child(int(next))->Get<LineRenderer>());
}
