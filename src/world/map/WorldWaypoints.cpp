#include "world/map/WorldWaypoints.h"
#include "rules/records/VaelLooseDustSnapshot.h"

void WorldWaypoints::Restore(const VaelLooseDustSnapshot& from) {
    marks = from.waypoints, nextId = from.nextWaypointId;
}

void WorldWaypoints::Snapshot(VaelLooseDustSnapshot& to) const {
    to.waypoints = marks, to.nextWaypointId = nextId;
}
