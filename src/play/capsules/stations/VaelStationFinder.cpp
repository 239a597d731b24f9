#include "play/capsules/stations/VaelStationFinder.h"
#include "engine/core/Time.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/map/WayText.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/crew/WorldCrew.h"

void VaelStationFinder::OnStart() {
    if (VaelWorld* world = Object().Get<VaelWalker>()->world)
        world->stations.Found.Add(this, &VaelStationFinder::Tell);
}

void VaelStationFinder::Update() {
    constexpr double EverySeconds = 0.5;
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    if (Time::Unscaled() < nextLook || !walker.world) return;
    nextLook = Time::Unscaled() + EverySeconds;
    WorldStations& stations = walker.world->stations;
    auto lookFrom = [&](const SceneObject& astronaut) {
        Vec3 here(astronaut.ExactPosition() - walker.world->Object().ExactPosition());
        for (int i = 0; i < int(stations.All().size()); i++) {
            if (Distance(stations.All()[size_t(i)].place, here) < Near) stations.Find(i);
        }
    };
    lookFrom(Object());
    if (!walker.world->crew.IsHost()) return; // the host also looks from where its guests are
    for (const VaelRemotePlayer* crewmate : FindAll<VaelRemotePlayer>()) lookFrom(crewmate->Object());
}

void VaelStationFinder::Tell(int station) {
    const VaelWalker& walker = *Object().Get<VaelWalker>();
    std::string name = way_text::StationName(walker.world->stations.All()[size_t(station)].site.name);
    if (auto* prompts = Object().Get<Prompts>())
        prompts->Notice(VaelLoc::F("{0} found: teleport to it from the Vael map", name), 4);
    if (auto* audio = Object().Get<VaelPlayerAudio>()) audio->PlayEffect(VaelSound::RegionCleaned, 0.8f);
}
