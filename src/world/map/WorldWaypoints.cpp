#include "world/map/WorldWaypoints.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"

#include <algorithm>

/// Adds a waypoint in a direction, or removes one.
struct WorldWaypoints::Deed {
    static constexpr CrewKind Kind{CrewMessage::WaypointDeed, Way::Action};
    Vec3 direction{0};
    int32_t removed = 0; ///< id of the waypoint to remove; 0 to add one
    template <class V> void Visit(V& v) { v(direction, removed); }
};

struct WorldWaypoints::List {
    static constexpr CrewKind Kind{CrewMessage::Waypoints, Way::FromHost};
    std::vector<VaelWaypointMark> waypoints;
    template <class V> void Visit(V& v) { v.List(waypoints, MaxWaypoints, "Waypoint count"); }
};

void WorldWaypoints::Listen() {
    WorldCrew& crew = world.crew;
    crew.Does<Deed>([this](PlayerId, auto& deed) {
        bool done = deed.removed ? Remove(deed.removed) : Add(deed.direction);
        return done ? Answer::Yes() : Answer::No();
    });
    crew.Repeats<List>(0.1, 5, [this] { return List{waypoints}; });
    crew.Hears<List>([this](auto&, auto& told) {
        if (std::ranges::equal(waypoints, told.waypoints, {}, &VaelWaypointMark::id, &VaelWaypointMark::id))
            return;
        waypoints = told.waypoints;
        Changed();
    });
}

int WorldWaypoints::WaypointIndex(int32_t id) const {
    auto found = std::ranges::find(waypoints, id, &VaelWaypointMark::id);
    return found == waypoints.end() ? -1 : int(found - waypoints.begin());
}

Vec3 WorldWaypoints::GroundAt(const VaelWaypointMark& waypoint) const {
    const auto& terrain = world.ground.Terrain();
    return terrain ? terrain->Point(waypoint.direction) : waypoint.direction * world.settings.radius;
}

bool WorldWaypoints::AddWaypoint(Vec3 direction) {
    return bool(world.crew.Act(VaelCrew::LocalPlayerId(), Deed{.direction = direction}));
}

bool WorldWaypoints::RemoveWaypoint(int32_t id) {
    return bool(world.crew.Act(VaelCrew::LocalPlayerId(), Deed{.removed = id}));
}

bool WorldWaypoints::Add(Vec3 direction) {
    direction = Normalize(direction); // zero if the length overflows
    if (!IsFinite(direction) || LengthSquared(direction) < 0.5f || waypoints.size() >= MaxWaypoints)
        return false;
    if (!world.crew.IsHost()) return true;
    waypoints.push_back({nextId++, direction});
    world.progress.MarkDirty();
    Changed();
    return true;
}

bool WorldWaypoints::Remove(int32_t id) {
    if (!world.crew.IsHost()) return true;
    if (std::erase_if(waypoints, [&](auto& waypoint) { return waypoint.id == id; }) == 0) return false;
    world.progress.MarkDirty();
    Changed();
    return true;
}

void WorldWaypoints::Changed() {
    revision++;
    WaypointsChanged();
}

void WorldWaypoints::Restore(const VaelLooseDustSnapshot& from) {
    waypoints = from.waypoints;
    nextId = from.nextWaypointId;
    for (const VaelWaypointMark& waypoint : waypoints) nextId = std::max(nextId, waypoint.id + 1);
    Changed();
}

void WorldWaypoints::Snapshot(VaelLooseDustSnapshot& to) const {
    to.waypoints = waypoints;
    to.nextWaypointId = nextId;
}
