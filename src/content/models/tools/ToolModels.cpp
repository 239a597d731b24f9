#include "content/models/tools/ToolModels.h"
#include "content/kit/ModelLibrary.h"

void RegisterToolModels() {
    RegisterModel("Vael/Tools/Toothbrush", MakeToothbrush);
    RegisterModel("Vael/Tools/Nailbrush", MakeNailbrush);
    RegisterModel("Vael/Tools/HandBrush", MakeHandBrush);
    RegisterModel("Vael/Tools/HouseholdBroom", MakeHouseholdBroom);
    RegisterModel("Vael/Tools/WideBroom", MakeWideBroom);
    RegisterModel("Vael/Tools/ExtraWideBroom", MakeExtraWideBroom);
    RegisterModel("Vael/Tools/BuildingTool", MakeBuildingTool);
}
