#include "content/icons/Icons.h"
#include "content/icons/IconMaker.h"
#include "content/kit/BakedModel.h"
#include "engine/resources/Resources.h"
#include "play/player/body/VaelSuitGearView.h"

namespace {

// Parts that pictures leave out: the dust in tools and capsules, and the capsule's gauge
constexpr std::string_view Left[] = {"Dust", "Gauge"};

struct Icon {
    const char* model;
    const char* sources;
    IconView view;
    const char* path = nullptr; ///< null: "Vael/Icons/" and the model's own name
    const char* only = nullptr; ///< if set, only parts whose names begin with this are shown
};
const Icon Icons[] = {
    {"Vael/Tools/Toothbrush", "icons models/tools", {{20, 160, -18}}},
    {"Vael/Tools/Nailbrush", "icons models/tools", {{24, 145, 0}}},
    {"Vael/Tools/HandBrush", "icons models/tools", {{24, 150, 10}}},
    {"Vael/Tools/HouseholdBroom", "icons models/tools", {{36, 150, -35}, 0.3f}},
    {"Vael/Tools/WideBroom", "icons models/tools", {{36, 150, -30}, 0.42f}},
    {"Vael/Tools/ExtraWideBroom", "icons models/tools", {{36, 150, -25}, 0.6f}},
    {"Vael/Tools/BuildingTool", "icons models/tools", {{16, -125, 0}}},
    {"Vael/DustCapsule", "icons models/capsules", {{16, 160, 0}}},
    {"Vael/Tools/ToolBelt", "icons models/tools", {{34, 160, 0}}, "Vael/Shop/gear_belt"},
    {VaelSuitGearView::ModelPath,
     "icons astronaut/model",
     {{14, 30, 0}},
     "Vael/Shop/gear_jetpack",
     "SuitGear_Jetpack"},
    {VaelSuitGearView::ModelPath,
     "icons astronaut/model",
     {{24, 140, 0}},
     "Vael/Shop/gear_boots",
     "SuitGear_Boot"},
};

} // namespace

void RegisterIcons() {
    for (const Icon& icon : Icons) {
        std::string model = icon.model, path = "Vael/Icons/" + model.substr(model.rfind('/') + 1);
        if (icon.path) path = icon.path;
        RegisterIcon(path, icon.sources, [&icon] {
            auto shown = Resources::Load<BakedModel>(icon.model);
            std::vector<std::string_view> without(std::begin(Left), std::end(Left));
            for (const BakedModel::Part& part : shown->parts) {
                if (icon.only && !part.name.starts_with(icon.only)) without.push_back(part.name);
            }
            return MakeIcon(*shown, icon.view, without);
        });
    }
}
