#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/VaelWaypointMark.h"
#include "world/Topic.h"

#include <span>
#include <vector>

class VaelWorld;

/// Places that the crew has marked on the ground for all to see. Players see them numbered in the order of
/// the list, oldest first. Only the host changes the list; guests copy it. Owned by the world; main thread
/// only.
class WorldWaypoints : public Topic {
public:
    static constexpr int MaxWaypoints = 12;

    explicit WorldWaypoints(VaelWorld& world) : world(world) {}

    std::span<const VaelWaypointMark> Waypoints() const { return waypoints; }
    /// A waypoint's place in the list; −1 for one that is gone.
    int WaypointIndex(int32_t id) const;
    /// The bare ground under it, relative to the world's centre.
    Vec3 GroundAt(const VaelWaypointMark& waypoint) const;

    /// Marks the ground in a direction from the world's centre. False if there are `MaxWaypoints` already.
    /// For a guest, the mark appears once the host has added it.
    bool AddWaypoint(Vec3 direction);
    bool RemoveWaypoint(int32_t id);

    int WaypointRevision() const { return revision; } ///< another number after each change
    Event<> WaypointsChanged;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Deed;
    struct List;

    // On a guest's computer, `Add` and `Remove` change nothing: their result says whether to ask the host.
    bool Add(Vec3 direction);
    bool Remove(int32_t id);
    void Changed();

    VaelWorld& world;
    std::vector<VaelWaypointMark> waypoints;
    int32_t nextId = 1; ///< ids aren't reused
    int revision = 0;
};
