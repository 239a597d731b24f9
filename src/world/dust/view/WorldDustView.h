#pragma once
#include "Game.h"
#include "world/Topic.h"
#include "world/dust/view/DustBanks.h"
#include "world/dust/view/DustClumps.h"

/// What dust looks like up close: its layers, with rounded edges round cleaned ground, and the clumps that
/// tools throw up. The prints of boots and tyres are in `VaelDustPrints`. Owned by the world; main thread
/// only.
class WorldDustView : public Topic {
public:
    explicit WorldDustView(VaelWorld& world) : banks(world), clumps(world) {}

    void Step() override { banks.Update(false); }

    DustBanks banks;
    DustClumps clumps;
};
