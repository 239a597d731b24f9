#include "content/models/tools/ToolModels.h"
#include "content/kit/ModelLibrary.h"
#include "play/tools/hand/VaelToolDustGauge.h"

namespace {
void AddGauge(SceneObject& tool) { tool.Add<VaelToolDustGauge>(); }
} // namespace

void RegisterToolModels() {
    RegisterModel("Vael/Tools/Toothbrush", "models/tools", MakeToothbrush, AddGauge);
    RegisterModel("Vael/Tools/Nailbrush", "models/tools", MakeNailbrush, AddGauge);
    RegisterModel("Vael/Tools/HandBrush", "models/tools", MakeHandBrush, AddGauge);
    RegisterModel("Vael/Tools/HouseholdBroom", "models/tools", MakeHouseholdBroom, AddGauge);
    RegisterModel("Vael/Tools/WideBroom", "models/tools", MakeWideBroom, AddGauge);
    RegisterModel("Vael/Tools/ExtraWideBroom", "models/tools", MakeExtraWideBroom, AddGauge);
    RegisterModel("Vael/Tools/BuildingTool", "models/tools", MakeBuildingTool);
    RegisterModel("Vael/Tools/ToolBelt", "models/tools", MakeToolBelt);
}
