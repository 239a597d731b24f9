#include "world/VaelWorld.h"
#include "capsules/stations/WorldStations.h"
#include "crew/records/WorldCrew.h"
#include "dust/masks/WorldDust.h"
#include "dust/sections/WorldSections.h"
#include "dust/strokes/WorldStrokes.h"
#include "dust/view/WorldDustView.h"
#include "economy/WorldMoney.h"
#include "economy/WorldUpgrades.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "map/WorldLandmarks.h"
#include "player/scores/WorldScores.h"
#include "save/WorldProgress.h"
#include "tools/inventory/WorldInventories.h"
#include "world/ground/WorldGround.h"

struct VaelWorld::Topics {
    explicit Topics(VaelWorld& world)
        : ground(world), sections(world), strokes(world), dust(world), dustView(world), progress(world),
          money(world), upgrades(world), inventories(world), scores(world), stations(world), landmarks(world),
          crew(world) {}

    WorldGround ground;
    WorldSections sections;
    WorldStrokes strokes;
    WorldDust dust;
    WorldDustView dustView;
    WorldProgress progress;
    WorldMoney money;
    WorldUpgrades upgrades;
    WorldInventories inventories;
    WorldScores scores;
    WorldStations stations;
    WorldLandmarks landmarks;
    WorldCrew crew;
};

VaelWorld::VaelWorld(VaelSettings settings)
    : settings(std::move(settings)), topics(std::make_unique<Topics>(*this)), ground(topics->ground),
      sections(topics->sections), strokes(topics->strokes), dust(topics->dust), dustView(topics->dustView),
      progress(topics->progress), money(topics->money), upgrades(topics->upgrades),
      inventories(topics->inventories), scores(topics->scores), stations(topics->stations),
      landmarks(topics->landmarks), crew(topics->crew) {}

VaelWorld::~VaelWorld() = default;

void VaelWorld::OnStart() { ground.Start(); }

void VaelWorld::OnDestroyed() {
    progress.Release();
    ground.Release();
}

namespace {

/// A failing step is named once and must not keep the others from running, saving least of all.
template <class F> void Guarded(const char* name, F&& step) {
    ProfileScope scope(name);
    try {
        step();
    } catch (const std::exception& error) {
        LogErrorOnce(Format("{} failed: {}", name, error.what()));
    }
}

} // namespace

// The order is part of the game: strokes change the ground that the later steps show, check, save and ride
// on.
void VaelWorld::Update() {
    if (!ground.Ready()) return;
    Guarded("VaelWorld.GroundValues", [&] { ground.SetFrameValues(); });
    Guarded("VaelWorld.ToolStrokes", [&] { crew.FlushRuns(false), strokes.Process(false); });
    Guarded("VaelWorld.CleaningCollisions", [&] { ground.UpdateCollisions(); });
    Guarded("VaelWorld.DustBanks", [&] { dustView.banks.Update(false); });
    Guarded("VaelWorld.Progress", [&] { progress.Update(); });
    Guarded("VaelWorld.RefreshDetails", [&] { ground.RefreshWhenDue(); });
}
