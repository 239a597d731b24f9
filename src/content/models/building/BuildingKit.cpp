#include "content/models/building/BuildingKit.h"
#include "content/models/building/KitModels.h"

void RegisterBuildingKit() {
    RegisterDecks();
    RegisterWalls();
    RegisterFloors();
    RegisterStairs();
    RegisterCatwalks();
    RegisterRailing();
}
