#include "play/capsules/stations/VaelStationFinder.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/core/Time.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"

void VaelStationFinder::OnStart() {
    NOT_BUILT_YET("what crewmates find while they aren't here");
    if (VaelWorld* world = Object().Get<VaelWalker>()->world)
        world->stations.Found.Add(this, &VaelStationFinder::Tell);
}

void VaelStationFinder::Update() {
    constexpr double EverySeconds = 0.5;
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    if (Time::Unscaled() < nextLook || !walker.world) return;
    nextLook = Time::Unscaled() + EverySeconds;
    WorldStations& stations = walker.world->stations;
    Vec3 here(Object().ExactPosition() - walker.world->Object().ExactPosition());
    for (int i = 0; i < int(stations.All().size()); i++) {
        if (Distance(stations.All()[size_t(i)].place, here) < Near) stations.Find(i);
    }
}

void VaelStationFinder::Tell(int station) {
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    std::string_view name = VaelLoc::T(walker.world->stations.All()[size_t(station)].site.name);
    if (auto* prompts = Object().Get<Prompts>())
        prompts->Notice(VaelLoc::F("{0} found: teleport to it from the Vael map", name), 4);
    if (auto* audio = Object().Get<VaelPlayerAudio>()) audio->PlayEffect(VaelSound::RegionCleaned, 0.8f);
}
