#include "play/dev/VaelVehicleTestYard.h"
#include "engine/physics/Body.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "rules/places/MoonPlace.h"
#include "rules/terrain/VaelTerrain.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/dev/VaelDevTools.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/ground/WorldGround.h"

namespace {

// Where the vehicles stand, in metres from the middle of the spawn crater: `Aside` along x and `Behind` along
// z. With a station there, `AsideOfCollector` and `BeforeCollector` keep them clear of the building.
constexpr float Aside = 6, AsideOfCollector = 16, Behind = -4, BeforeCollector = 4;

void Park(VaelWorld& world, int row, const char* name, const MoonPlace& near) {
    auto model = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row));
    if (!model) return;
    SceneObject& object = model->Create();
    object.SetPose(near.Offset({0, 1, 0}), near.Rotation());
    auto& vehicle = object.Add<VaelPrototypeVehicle>();
    vehicle.Initialize(world, row, StorageId(std::string(VaelDevTools::YardStorages) + name));
    auto stand = VehicleStand::Find(*object.Get<Body>(), near.position, near.ahead);
    if (stand) vehicle.PutAt(stand->position, stand->rotation);
}

} // namespace

MoonPlace VaelVehicleTestYard::Place(const VaelWorld& world, int side) {
    bool collector = !world.stations.All().empty();
    float aside = collector ? AsideOfCollector : Aside, ahead = collector ? BeforeCollector : Behind;
    Vec3 up = Normalize(Vec3(float(side) * aside, world.settings.radius, ahead));
    return MoonPlace(DVec3(world.ground.Terrain()->SurfacePoint(up)), -Forward);
}

/// Adds the vehicles once the ground in both places is solid.
Routine VaelVehicleTestYard::Fill() {
    VaelWorld& world = *Object().Get<VaelWorld>();
    co_await Until{[&world] {
        return world.ground.Ready() && world.ground.IsSolid(Place(world, -1).up) &&
               world.ground.IsSolid(Place(world, 1).up);
    }};
    Park(world, VaelPrototypeCatalog::PushSweeper, "push-sweeper", Place(world, -1));
    Park(world, VaelPrototypeCatalog::RideOnSweeper, "ride-on-sweeper", Place(world, 1));
}
