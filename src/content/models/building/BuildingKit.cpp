#include "content/models/building/BuildingKit.h"
#include "Game.h"
#include "content/models/building/KitModels.h"
#include "engine/graphics/Material.h"
#include "engine/resources/Resources.h"

void RegisterBuildingKit() {
    Resources::Register<Material>("Vael/Materials/BuildPreview",
                                  [] { return std::make_shared<Material>("Vael/Hologram"); });
    RegisterDecks();
    RegisterWalls();
    RegisterFloors();
    RegisterStairs();
    RegisterCatwalks();
    RegisterRailing();
}
