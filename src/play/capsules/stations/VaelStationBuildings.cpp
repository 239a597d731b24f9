#include "play/capsules/stations/VaelStationBuildings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/capsules/stations/VaelDustStation.h"
#include "play/capsules/stations/VaelStationLighting.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/ground/WorldGround.h"

namespace {

// Each site has its own sign.
void ShowLogo(SceneObject& building, const VaelStationSites::Site& site) {
    auto picture = Resources::Load<Texture>("Vael/Stations/" + std::string(site.key) + "_station_logo");
    if (!picture) return;
    std::shared_ptr<Material> sign;
    for (Renderer* renderer : building.AllInChildren<Renderer>()) {
        if (renderer->Object().Name() != "Collector | station logo" || renderer->materials.empty()) continue;
        if (!sign) {
            sign = std::make_shared<Material>(*renderer->materials[0]);
            sign->Set("_BaseMap", picture);
            sign->Set("_EmissionMap", picture);
        }
        renderer->SetMaterial(sign);
    }
}

} // namespace

void VaelStationBuildings::OnStart() { Run(PutUp()); }

Routine VaelStationBuildings::PutUp() {
    VaelWorld& world = *Object().Get<VaelWorld>();
    co_await Until{[&world] { return world.ground.ProgressLoaded(); }};
    auto model = Resources::Load<Template>(Model);
    ready = !model || world.stations.All().empty();
    if (!model) co_return;
    VaelStationLighting lighting;
    for (size_t i = 0; i < world.stations.All().size(); i++) {
        const WorldStations::Station& station = world.stations.All()[i];
        SceneObject& building = model->CreateInactive(&Object());
        building.SetName(i == 0 ? "The Collector"
                                : "The Collector (" + std::string(station.site.name) + " station)");
        building.SetLocalPose(DVec3(station.place), station.rotation, Vec3(station.scale));
        VaelCollector& collector = *building.Get<VaelCollector>();
        collector.site = station.site;
        collector.world = world;
        if (collector.receiver) collector.receiver->station = int(i);
        ShowLogo(building, station.site);
        building.SetActive(true); // this also furnishes it
        lighting.KeepInside(building);
        buildings.push_back(collector);
        ready = true;
        co_await NextFrame{};
    }
}
