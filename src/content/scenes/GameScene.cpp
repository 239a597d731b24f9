#include "content/scenes/GameScene.h"
#include "content/scenes/Player.h"
#include "content/scenes/SceneSky.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/capsules/stations/VaelStationBuildings.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/conveyors/belts/VaelBeltRiders.h"
#include "play/conveyors/belts/VaelConveyorNetwork.h"
#include "play/conveyors/machines/VaelMachineLamps.h"
#include "play/dev/FreeCamera.h"
#include "play/dev/VaelVehicleTestYard.h"
#include "play/leisure/kitchen/VaelFloorMugs.h"
#include "play/map/VaelWaypoints.h"
#include "play/map/landmarks/VaelLandmarkField.h"
#include "play/player/spawn/VaelSpawnArea.h"
#include "play/robots/VaelRobots.h"
#include "play/robots/sweeper/VaelLaunches.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "play/sky/VaelSolarSystem.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/numbers/LightBits.h"
#include "services/dev/VaelDevTools.h"
#include "services/session/VaelSession.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr Vec3 StartSun{0.5109718f, 0.5610671f, -0.6512386f}; // towards the sun, until the sky moves it

} // namespace

VaelWorld& AddMoon() {
    VaelWorld& world = SceneObject::Create("Vael").Add<VaelWorld>();
    world.Object().Add<VaelSpawnArea>();
    world.Object().Add<VaelSurfaceScatter>();
    world.Object().Add<VaelStationBuildings>();
    world.Object().Add<VaelCanisterStreaming>();
    world.Object().Add<VaelFloorMugs>();
    world.Object().Add<VaelDepotConstruction>();
    world.Object().Add<VaelConveyorNetwork>();
    world.Object().Add<VaelBeltRiders>();
    world.Object().Add<VaelMachineLamps>();
    world.Object().Add<VaelRobots>();
    world.Object().Add<VaelLaunches>();
    world.Object().Add<VaelFleet>();
    world.Object().Add<VaelWaypoints>();
    world.Object().Add<VaelLandmarkField>();
    if (VaelDevTools::Enabled()) world.Object().Add<VaelVehicleTestYard>();

    VaelSolarSystem& sky = AddSky({.sun = {StartSun, Colour::Bytes(255, 248, 238), 2.5f},
                                   .earth = {-Forward, Colour::Bytes(188, 208, 255), 0.13f},
                                   .above = Colour::Bytes(24, 29, 42),
                                   .around = Colour::Bytes(32, 36, 47),
                                   .below = Colour::Bytes(44, 43, 44),
                                   // These lights don't reach the inside of halls, which has lamps of its
                                   // own.
                                   .mask = light_bit::Outside | light_bit::OwnBody});
    sky.earthshineIntensity = 1.15f; // strong enough for players to find their way at night
    sky.nightAmbient = 3;
    sky.Object().SetActive(true);

    return world;
}

void AddFreeCamera(VaelWorld& world) {
    SceneObject& eye = SceneObject::Create("Free camera");
    Camera& camera = eye.Add<Camera>();
    camera.main = true;
    camera.nearPlane = 0.05f;
    eye.Add<FreeCamera>();
    world.ground.AddObserver(eye);
}

namespace {

Routine BuildGameScene(SceneLoad&) {
    AddPlayer(AddMoon());
    co_return;
}

Routine BuildFreeFlight(SceneLoad&) {
    AddFreeCamera(AddMoon());
    co_return;
}

} // namespace

void RegisterGameScene() {
    Scenes::Register(VaelSession::GameScene, BuildGameScene);
    Scenes::Register("Gallery/Moon", BuildFreeFlight);
}
