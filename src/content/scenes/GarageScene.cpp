#include "content/scenes/GarageScene.h"
#include "content/scenes/GameScene.h"
#include "content/scenes/Player.h"
#include "engine/scene/Scenes.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/building/StructureKinds.h"
#include "rules/regions/VaelRegions.h"
#include "screens/vehicles/VaelVehicleOwnerTags.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <cmath>

namespace {

constexpr float Cleaned = 36; // metres: the ground is clean this far round the place where the player lands

class GarageGallery final : public Component {
    COMPONENT(GarageGallery);

    void OnStart() override { Run(Arrive()); }

    Routine Arrive() {
        VaelWorld& world = *Object().Get<VaelWorld>();
        auto* player = FindFirst<VaelWalker>();
        co_await GoOutdoors(*player);
        player->Teleport(player->Where().Offset({0, 3, 90}));
        while (!player->Grounded()) co_await NextFrame{};
        MoonPlace here = player->Where();
        for (float x = -Cleaned; x <= Cleaned; x += 3) {
            for (float z = -Cleaned; z <= Cleaned; z += 3)
                world.sections.Commit(world.sections.Regions()->Find(Vec3(Normalize(here.Offset({x, 0, z})))),
                                      true);
        }
        world.money.SetTeamDollars(20'000);
        auto plan = world.structures.Plan({.kind = structure::Garage, .aim = Vec3(here.Offset({0, 0, 14}))});
        StructureId id;
        if (!plan || !world.structures.Build("local", *plan, Vec3(here.position), &id)) co_return;
        while (!VaelGarage::Find(id)) co_await NextFrame{};
        const VaelGarage& garage = *VaelGarage::Find(id);
        StorageId silo = StorageId::Silo(id, "local");
        world.storages.Register(silo, GarageSilos::Capacity);
        world.storages.Add(silo, 2500);
        const SceneObject& desk = garage.orderDesk->Object();
        player->Teleport(DVec3(desk.PointToWorld({0, 1.1f, 1.6f})));
        player->Face(-desk.ForwardAxis(), 10);
    }
};

Routine Build(SceneLoad&) {
    VaelWorld& world = AddMoon();
    AddPlayer(world);
    world.Object().Add<GarageGallery>();
    VaelVehicleOwnerTags::Create();
    co_return;
}

} // namespace

void RegisterGarageScene() { Scenes::Register("Gallery/Garage", Build); }
