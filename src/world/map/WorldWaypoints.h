#pragma once
#include "Game.h"
#include "rules/records/VaelWaypointMark.h"
#include "world/Topic.h"

#include <vector>

class VaelWorld;

/// The crew's waypoints. Owned by the world; main thread only.
class WorldWaypoints : public Topic {
public:
    explicit WorldWaypoints(VaelWorld& world) : world(world) {}

    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    VaelWorld& world;
    std::vector<VaelWaypointMark> marks;
    int32_t nextId = 1;
};
