#include "play/capsules/stations/VaelCollector.h"
#include "engine/resources/Resources.h"
#include "play/audio/radio/VaelRadioStation.h"
#include "play/capsules/stations/VaelDepositIntake.h"
#include "play/capsules/stations/VaelDustStation.h"
#include "play/leisure/kitchen/VaelKitchen.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "rules/building/VaelFoundationModule.h"
#include "rules/capsules/CollectorPlan.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"

namespace {

SceneObject* Furnish(SceneObject& building, const char* model, const char* name, Vec3 place, Quat turn) {
    auto furniture = Resources::Load<Template>(model);
    if (!furniture) return nullptr;
    SceneObject& made = furniture->Create(&building);
    made.SetName(name);
    made.SetLocalPose(place, turn);
    return &made;
}

SceneObject* Furnish(SceneObject& building, const char* model, const char* name,
                     const collector_plan::Foot& foot) {
    return Furnish(building, model, name, foot.place, AxisTurn(Up, foot.turn));
}

} // namespace

int VaelCollector::Station() const {
    if (!world) return -1;
    auto all = world->stations.All();
    auto found = std::ranges::find(all, site.key, [](auto& station) { return station.site.key; });
    return found == all.end() ? -1 : int(found - all.begin());
}

bool VaelCollector::InWall(DVec3 place) const {
    using namespace collector_plan;
    Vec3 at = Object().PointToLocal(Vec3(place));
    bool doorway = std::abs(at.x) < DoorHalf && at.y < DoorTop && at.z > 0;
    auto within = [&](std::span<const Vec2> plan) {
        return VaelFoundationModule::InsidePolygon(plan, {at.x, at.z});
    };
    return at.y > Floor && at.y < Ceiling && !doorway && within(outline) && !within(Hall);
}

void VaelCollector::OnCreated() {
    SceneObject& building = Object();
    if (!world) world = building.InParents<VaelWorld>();
    if (receiver) receiver->world = world;
    Furnish(building, VaelKitchen::Model, "Kitchen module", collector_plan::Kitchen);
    Furnish(building, "Vael/SupplyWall/SupplyWall", "Supply wall", collector_plan::SupplyWall);
    Furnish(building, VaelGameLounge::Model, "Game lounge", {Vec3(0), 0});
    SceneObject* kiosk =
        Furnish(building, VaelDepositIntake::Model, "Deposit intake", collector_plan::DepositIntake);
    if (kiosk && receiver) { // so that whoever looks at the kiosk can use the station
        kiosk->SetParent(&receiver->Object(), Keep::WorldPose);
        receiver->intake = kiosk->Get<VaelDepositIntake>();
    }
    if (SceneObject* spot = building.FindDeep(VaelRadioStation::SpotName))
        Furnish(building, VaelRadioStation::Model, "Radio station", building.PointToLocal(spot->Position()),
                Inverse(building.Rotation()) * spot->Rotation());
}
