#include "content/models/tools/ToolModels.h"
#include "content/kit/ModelLibrary.h"

void RegisterToolModels() {
    RegisterModel("Vael/Tools/Toothbrush", "models/tools", MakeToothbrush);
    RegisterModel("Vael/Tools/Nailbrush", "models/tools", MakeNailbrush);
    RegisterModel("Vael/Tools/HandBrush", "models/tools", MakeHandBrush);
    RegisterModel("Vael/Tools/HouseholdBroom", "models/tools", MakeHouseholdBroom);
    RegisterModel("Vael/Tools/WideBroom", "models/tools", MakeWideBroom);
    RegisterModel("Vael/Tools/ExtraWideBroom", "models/tools", MakeExtraWideBroom);
    RegisterModel("Vael/Tools/BuildingTool", "models/tools", MakeBuildingTool);
}
