#include "world/VaelWorld.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/audio/WorldRadio.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldCatchers.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/capsules/WorldTrays.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/crew/WorldCrew.h"
#include "world/crew/WorldCrewTruth.h"
#include "world/crew/WorldTalk.h"
#include "world/dust/masks/WorldCrewDust.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldCrewStrokes.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/dust/view/WorldDustView.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldGround.h"
#include "world/leisure/WorldBoards.h"
#include "world/leisure/WorldMugs.h"
#include "world/map/WorldLandmarks.h"
#include "world/map/WorldWaypoints.h"
#include "world/player/WorldPlaces.h"
#include "world/player/WorldScores.h"
#include "world/robots/WorldRobots.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

struct VaelWorld::Topics {
    VaelWorld& world;
#define TOPIC(Type, name) Type name{world};
#include "world/Topics.inc"

    struct Row {
        Topic& topic;
        const char* name;
    };
    std::vector<Row> all = {
#define TOPIC(Type, name) {name, #Type},
#include "world/Topics.inc"
    };
};

VaelWorld::VaelWorld(VaelSettings settings)
    : settings(std::move(settings)), topics(new Topics{*this})
#define TOPIC(Type, name) , name(topics->name)
#include "world/Topics.inc"
{
    for (auto& [topic, name] : topics->all) topic.Listen();
}

VaelWorld::~VaelWorld() = default;

void VaelWorld::OnStart() { ground.Start(); }

void VaelWorld::OnDestroyed() {
    progress.Release();
    ground.Release();
}

namespace {

/// Logs each error of a step only once, and lets the other steps run: above all, the world must still be
/// saved.
template <class F> void Guarded(const char* name, F&& step) {
    try {
        step();
    } catch (const std::exception& error) {
        LogErrorOnce(Format("{} failed: {}", name, error.what()));
    }
}

} // namespace

void VaelWorld::Restore(const VaelLooseDustSnapshot& saved) {
    for (auto& [topic, name] : topics->all) topic.Restore(saved);
    for (auto& row : topics->all) {
        ProfileScope scope(row.name);
        Guarded(row.name, [&] { row.topic.SetUp(); });
    }
}

void VaelWorld::Snapshot(VaelLooseDustSnapshot& saved) {
    saved.Clear();
    for (auto& [topic, name] : topics->all) topic.BeforeSave();
    for (auto& [topic, name] : topics->all) topic.Snapshot(saved);
}

// The order of the topics matters: strokes come first, so that later topics show and check ground that is
// already cleaned.
void VaelWorld::Step() {
    ProfileScope scope("Topics");
    for (auto& row : topics->all) {
        scope.Next(row.name);
        Guarded(row.name, [&] { row.topic.Step(); });
    }
    scope.Next("Saving");
    Guarded("Saving", [&] { progress.TakeWantedSave(); });
}

void VaelWorld::Update() {
    if (ground.Ready())
        Step();
    else
        ground.Start(); // starts again if the world was deactivated during its start
}
