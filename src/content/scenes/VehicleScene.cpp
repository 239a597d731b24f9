#include "content/scenes/VehicleScene.h"
#include "content/scenes/GameScene.h"
#include "content/scenes/Player.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/BoxCollider.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "engine/scene/Scenes.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr float Gap = 6; // metres from the middle of one vehicle to that of the next

class VehicleGallery final : public Component {
    COMPONENT(VehicleGallery);

    void OnStart() override { Run(Arrive()); }

    Routine Arrive() {
        auto* player = FindFirst<VaelWalker>();
        co_await GoOutdoors(*player);
        MoonPlace here = player->Where();
        here.Turn(180); // away from the station, towards the dust
        player->Face(here.ahead, 8);
        float aside = -2 * Gap;
        for (int row : {VaelPrototypeCatalog::CrewTransport, VaelPrototypeCatalog::PushSweeper,
                        VaelPrototypeCatalog::RideOnSweeper, VaelPrototypeCatalog::LunarSweeper,
                        VaelPrototypeCatalog::MegaVacuumRover}) {
            AddVehicle(row, Ground(here, {aside, 0, 7}, 0.3f));
            aside += Gap;
        }
        AddRamp(Ground(here, {0, 0, 45}, 0));
    }

    MoonPlace Ground(const MoonPlace& from, Vec3 offset, float height) const {
        MoonPlace place = from.MovedTo(from.Offset(offset));
        float ground = Object().Get<VaelWorld>()->ground.MeshGround(place.up);
        place.position = DVec3(place.up) * double(ground + height);
        return place;
    }

    void AddVehicle(int row, const MoonPlace& place) const {
        SceneObject& object = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row))->Create();
        object.SetPose(place.position, place.Rotation());
        object.Add<VaelPrototypeVehicle>().Initialize(*Object().Get<VaelWorld>(), row,
                                                      StorageId(VaelPrototypeCatalog::AuthoredPrefab(row)));
    }

    /// A ramp of 20 degrees, to fly off.
    static void AddRamp(const MoonPlace& place) {
        constexpr Vec3 Size(7, 0.4f, 12);
        SceneObject& ramp = SceneObject::Create("Ramp");
        ramp.SetPose(place.Offset({0, 1.6f, 0}), place.Rotation() * AxisTurn(Right, -20));
        ramp.Add<BoxCollider>(Vec3(0), Size);
        SceneObject& shown = SceneObject::Create("Deck", &ramp);
        shown.SetLocalScale(Size);
        shown.Add<MeshRenderer>(Mesh::Cube(), Resources::Load<Material>("Vael/Materials/Deck"));
    }
};

Routine Build(SceneLoad&) {
    VaelWorld& world = AddMoon();
    AddPlayer(world);
    world.Object().Add<VehicleGallery>();
    co_return;
}

} // namespace

void RegisterVehicleScene() { Scenes::Register("Gallery/Vehicles", Build); }
