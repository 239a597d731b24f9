#include "content/models/tools/ToolModels.h"
#include "content/kit/ModelLibrary.h"
#include "play/tools/hand/VaelToolDustGauge.h"

#include <algorithm>

namespace {

struct ToolModel {
    std::string_view path;
    void (*make)(Model&);
    bool holdsDust = true;
};
constexpr ToolModel Models[] = {
    {"Vael/Tools/Toothbrush", MakeToothbrush},
    {"Vael/Tools/Nailbrush", MakeNailbrush},
    {"Vael/Tools/HandBrush", MakeHandBrush},
    {"Vael/Tools/HouseholdBroom", MakeHouseholdBroom},
    {"Vael/Tools/WideBroom", MakeWideBroom},
    {"Vael/Tools/ExtraWideBroom", MakeExtraWideBroom},
    {"Vael/Tools/BuildingTool", MakeBuildingTool, false},
    {"Vael/Tools/ToolBelt", MakeToolBelt, false},
};

void AddGauge(SceneObject& tool) { tool.Add<VaelToolDustGauge>(); }

} // namespace

void MakeTool(Model& model, std::string_view path) {
    std::ranges::find(Models, path, &ToolModel::path)->make(model);
}

void RegisterToolModels() {
    for (const ToolModel& tool : Models)
        RegisterModel(std::string(tool.path), "models/tools", tool.make, tool.holdsDust ? AddGauge : nullptr);
}
