#pragma once
#include "Game.h"
#include "rules/records/Ids.h"
#include "world/Topic.h"

#include <vector>

class VaelWorld;

/// Cleaning robots and their docks. Owned by the world; main thread only.
class WorldRobots : public Topic {
public:
    explicit WorldRobots(VaelWorld& world) : world(world) {}

    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    VaelWorld& world;
    std::vector<StructureId> off; ///< docks whose robot is switched off
};
