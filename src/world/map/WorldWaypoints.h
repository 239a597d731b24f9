#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/VaelWaypointMark.h"
#include "world/Topic.h"

#include <span>
#include <vector>

class VaelWorld;

/// Places that the crew has marked on the ground for all to see, oldest first: players call them by their
/// place in this order. Only the host's list is changed; guests follow it. Owned by the world; main thread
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

    /// Marks a place, in a direction of any length. False when there are too many. A guest's comes a moment
    /// later.
    bool AddWaypoint(Vec3 direction);
    bool RemoveWaypoint(int32_t id);

    int WaypointRevision() const { return revision; } ///< another number after each change
    Event<> WaypointsChanged;                         ///< here or at the host's

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Deed;
    struct List;

    // At a guest's these change nothing and say whether the host may be asked.
    bool Add(Vec3 direction);
    bool Remove(int32_t id);
    void Changed();

    VaelWorld& world;
    std::vector<VaelWaypointMark> waypoints;
    int32_t nextId = 1; ///< never given twice
    int revision = 0;
};
