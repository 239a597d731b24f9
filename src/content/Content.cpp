#include "content/Content.h"
#include "content/astronaut/Astronaut.h"
#include "content/astronaut/AstronautClips.h"
#include "content/astronaut/SuitGear.h"
#include "content/ground/GroundContent.h"
#include "content/icons/BuildCards.h"
#include "content/icons/Icons.h"
#include "content/interface/Flags.h"
#include "content/interface/InterfacePictures.h"
#include "content/materials/Materials.h"
#include "content/models/building/BuildingKit.h"
#include "content/models/capsules/DustCapsule.h"
#include "content/models/collector/Collector.h"
#include "content/models/conveyors/BeltKit.h"
#include "content/models/furniture/Furniture.h"
#include "content/models/landmarks/Landmarks.h"
#include "content/models/machines/Machines.h"
#include "content/models/onboarding/Onboarding.h"
#include "content/models/robots/Robots.h"
#include "content/models/rocks/RockKit.h"
#include "content/models/tools/ToolModels.h"
#include "content/models/trials/Trials.h"
#include "content/models/vehicles/Vehicles.h"
#include "content/music/Music.h"
#include "content/prompts/PromptPictures.h"
#include "content/scenes/CrewScene.h"
#include "content/scenes/DisplayScene.h"
#include "content/scenes/GameScene.h"
#include "content/scenes/GarageScene.h"
#include "content/scenes/MenuScene.h"
#include "content/scenes/PlayerScene.h"
#include "content/scenes/VehicleScene.h"
#include "content/sky/SkyContent.h"
#include "content/sounds/GameSounds.h"

void RegisterContent() {
    RegisterMaterials();
    RegisterToolModels();
    RegisterDustCapsule();
    RegisterBeltKit();
    RegisterMachines();
    RegisterBuildingKit();
    RegisterVehicles();
    RegisterRobots();
    RegisterLandmarks();
    RegisterTrials();
    RegisterFurniture();
    RegisterCollector();
    RegisterRockKit();
    RegisterIcons();
    RegisterBuildCards();
    RegisterSounds();
    RegisterMusic();
    RegisterAstronautClips();
    RegisterAstronaut();
    RegisterSuitGear();
    RegisterGround();
    RegisterSky();
    RegisterPromptPictures();
    RegisterInterfacePictures();
    RegisterFlags();
    RegisterFieldManual();
    RegisterContract();
    RegisterGameScene();
    RegisterCrewScene();
    RegisterPlayerScene();
    RegisterVehicleScene();
    RegisterGarageScene();
    RegisterDisplayScene();
    RegisterMenuScene();
}
