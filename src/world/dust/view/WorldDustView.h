#pragma once
#include "Game.h"
#include "world/Topic.h"
#include "world/dust/view/DustBanks.h"
#include "world/dust/view/DustClumps.h"

/// How lying dust looks up close: its layers with their rounded edges, and the clumps that tools throw up.
/// Boots and tyres have `VaelDustPrints`. Owned by the world; main thread only.
class WorldDustView : public Topic {
public:
    explicit WorldDustView(VaelWorld& world) : banks(world), clumps(world) {}

    void Step() override { banks.Update(false); }

    DustBanks banks;
    DustClumps clumps;
};
