#include "world/robots/WorldRobots.h"
#include "rules/records/StorageId.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "rules/robots/RobotSpec.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldCrewStrokes.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <bit>

namespace {

constexpr float ToldWithin = 450; // metres from a guest within which robots are sent to that guest
// Seconds between messages with changed poses and statuses. Unchanged ones are sent again after `TellAgain`,
// the unchanged list of switched-off robots after `OffAgain`.
constexpr double PoseEvery = 0.2, StatusEvery = 0.5, TellAgain = 2, OffAgain = 10;
constexpr int Most = 4096;              // robots in one message
constexpr size_t MostHeights = 500'000; // that `AboveGround` remembers

} // namespace

struct WorldRobots::Switch {
    static constexpr CrewKind Kind{CrewMessage::RobotSwitch, Way::Action};
    StructureId dock;
    bool on = true;
    template <class V> void Visit(V& v) { v(dock, on); }
};

struct WorldRobots::SwitchedOff {
    static constexpr CrewKind Kind{CrewMessage::RobotsOff, Way::FromHost};
    std::vector<StructureId> docks;
    template <class V> void Visit(V& v) { v.List(docks, Most, "Robots off"); }
};

template <class V> void WorldRobots::Pose::Visit(V& v) {
    v(id, position, rotation, speed, cleaning);
    v.Check(id && LengthSquared(position) < 1e8f && std::abs(glm::dot(rotation, rotation) - 1) < 0.1f &&
                std::abs(speed) < 100,
            "Robot pose");
}

struct WorldRobots::Poses {
    static constexpr CrewKind Kind{CrewMessage::RobotPoses, Way::FromHost, true};
    std::vector<Pose> rows;
    template <class V> void Visit(V& v) { v.List(rows, Most, "Robot poses"); }
};

struct WorldRobots::Statuses {
    static constexpr CrewKind Kind{CrewMessage::RobotStatus, Way::FromHost};
    std::vector<RobotStatus> rows;
    template <class V> void Visit(V& v) { v.List(rows, Most, "Robot status"); }
};

void WorldRobots::Listen() {
    world.structures.Changed.Add([this](auto* before, auto* after) { HearChange(before, after); });
    world.crewStrokes.ownerOf = [this](StructureId id) {
        const VaelDepotSnapshot* dock = world.structures.Find(id);
        return dock ? dock->owner : PlayerId();
    };
    WorldCrew& crew = world.crew;
    crew.Does<Switch>([this](PlayerId player, auto& deed) { return Do(player, deed); });
    crew.Repeats<SwitchedOff>(PoseEvery, OffAgain, [this] { return SwitchedOff{{off.begin(), off.end()}}; });
    crew.Hears<SwitchedOff>([this](auto&, auto& told) {
        if (world.crew.Counted<Switch>()) off = {told.docks.begin(), told.docks.end()};
    });
    crew.RepeatsNear<Poses>(ToldWithin, PoseEvery, TellAgain, [this](auto&& tell) {
        for (auto& [dock, robot] : robots) tell(robot.pose.position, [&] { return robot.pose; });
    });
    crew.Hears<Poses>([this](auto&, auto& told) {
        for (const Pose& pose : told.rows) {
            if (!IsRobotDock(pose.id)) continue;
            robots[pose.id].pose = pose;
            Moved(pose);
        }
    });
    crew.RepeatsNear<Statuses>(ToldWithin, StatusEvery, TellAgain, [this](auto&& tell) {
        for (auto& [dock, robot] : robots) tell(robot.pose.position, [&] { return robot.status; });
    });
    crew.Hears<Statuses>([this](auto&, auto& told) {
        for (const RobotStatus& status : told.rows) Hear(status);
    });
}

void WorldRobots::Hear(const RobotStatus& told) {
    const VaelDepotSnapshot* dock = world.structures.Find(told.id);
    const RobotSpec* spec = dock ? RobotSpec::Of(dock->kind) : nullptr;
    if (!spec) return;
    auto [robot, isNew] = robots.try_emplace(told.id);
    // Until the host sends the robot's pose, the robot is taken to be at its dock.
    if (isNew) robot->second.pose = {.id = told.id, .position = dock->position};
    robot->second.status = told;
    world.storages.Set(StorageId::Robot(told.id), double(told.bin), spec->binKg);
    world.storages.Set(StorageId::RobotDock(told.id), double(told.store), spec->storeKg);
}

// Docks

bool WorldRobots::IsRobotDock(StructureId id) const {
    const VaelDepotSnapshot* structure = world.structures.Find(id);
    return structure && RobotSpec::Of(structure->kind);
}

std::vector<StructureId> WorldRobots::RobotDocksOf(PlayerId owner) const {
    std::vector<StructureId> docks;
    for (const VaelDepotSnapshot& structure : world.structures.All()) {
        if (structure.owner == owner && RobotSpec::Of(structure.kind)) docks.push_back(structure.id);
    }
    std::ranges::sort(docks);
    return docks;
}

std::vector<int> WorldRobots::AreaOf(StructureId id) const {
    const VaelDepotSnapshot* dock = world.structures.Find(id);
    const RobotSpec* spec = dock ? RobotSpec::Of(dock->kind) : nullptr;
    if (!spec || !world.sections.Regions()) return {};
    return HexCellsAround(world.sections.Regions()->Find(dock->position), spec->rings);
}

std::vector<int> WorldRobots::HexCellsAround(int hex, int rings) const {
    std::vector<int> found{hex};
    const VaelRegions* regions = world.sections.Regions().get();
    if (hex < 0 || !regions) return found;
    for (size_t from = 0; rings > 0; rings--) {
        for (size_t to = found.size(); from < to; from++) {
            for (int side = 0; side < regions->NeighbourCount(found[from]); side++) {
                int next = regions->Neighbour(found[from], side);
                if (next >= 0 && std::ranges::find(found, next) == found.end()) found.push_back(next);
            }
        }
    }
    return found;
}

bool WorldRobots::RobotDockHasOutfeed(StructureId dock) const {
    std::vector<BeltId> belts;
    if (IsRobotDock(dock)) world.belts.Outfeeds(dock, belts);
    return !belts.empty();
}

size_t WorldRobots::PointHash::operator()(Vec3 point) const {
    size_t hash = 0;
    for (float part : {point.x, point.y, point.z})
        hash = (hash ^ std::bit_cast<uint32_t>(part)) * 0x9E3779B97F4A7C15ull;
    return hash ^ hash >> 32;
}

float WorldRobots::AboveGround(Vec3 point) const {
    if (heights.size() >= MostHeights) heights.clear();
    auto [known, isNew] = heights.try_emplace(point);
    if (isNew) known->second = Length(point) - world.ground.MeshGround(Normalize(point));
    return known->second;
}

Answer WorldRobots::SetRobotOn(PlayerId player, StructureId dock, bool on) {
    if (!world.progress.MayChange()) return Answer::No();
    if (RobotOn(dock) == on) return Answer::Yes();
    return world.crew.Act(player, Switch{dock, on});
}

Answer WorldRobots::Do(PlayerId player, const Switch& deed) {
    const VaelDepotSnapshot* dock = world.structures.Find(deed.dock);
    if (!dock || !RobotSpec::Of(dock->kind) || dock->owner != player) return Answer::No();
    if (RobotOn(deed.dock) == deed.on) return Answer::Yes();
    if (deed.on)
        off.erase(deed.dock);
    else
        off.insert(deed.dock);
    world.progress.Save();
    return Answer::Yes();
}

// The docks' storages, and what is known of their robots

void WorldRobots::HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    if (after) return Register(*after);
    if (!RobotSpec::Of(before->kind)) return;
    world.storages.Remove(StorageId::Robot(before->id));
    world.storages.Remove(StorageId::RobotDock(before->id));
    off.erase(before->id);
    robots.erase(before->id);
}

void WorldRobots::Register(const VaelDepotSnapshot& dock) {
    const RobotSpec* spec = RobotSpec::Of(dock.kind);
    if (!spec) return;
    world.storages.Register(StorageId::Robot(dock.id), spec->binKg);
    world.storages.Register(StorageId::RobotDock(dock.id), spec->storeKg);
}

const WorldRobots::Robot* WorldRobots::Find(StructureId dock) const {
    auto found = robots.find(dock);
    return found == robots.end() ? nullptr : &found->second;
}

void WorldRobots::Note(const Robot& robot) { robots[robot.status.id] = robot; }

// The save

void WorldRobots::Restore(const VaelLooseDustSnapshot& from) {
    robots.clear();
    heights.clear();
    off = {from.robotsOff.begin(), from.robotsOff.end()};
    std::erase_if(off, [this](StructureId id) { return !IsRobotDock(id); });
    // `HearChange` registered the docks' storages when the structures were restored, but restoring the
    // storages has since removed those that the save lacks.
    for (const VaelDepotSnapshot& structure : world.structures.All()) Register(structure);
}

void WorldRobots::Snapshot(VaelLooseDustSnapshot& to) const { to.robotsOff.assign(off.begin(), off.end()); }
