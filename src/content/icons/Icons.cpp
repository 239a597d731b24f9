#include "content/icons/Icons.h"
#include "content/icons/IconMaker.h"
#include "content/kit/BakedModel.h"
#include "content/kit/Bakery.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Sprite.h"

namespace {

constexpr int Size = 256;                              // pixels
constexpr std::string_view Left[] = {"Dust", "Gauge"}; // tanks are shown empty

struct Icon {
    const char* model;
    const char* sources;
    IconView view;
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
};

} // namespace

void RegisterIcons() {
    for (const Icon& icon : Icons) {
        std::string model = icon.model, path = "Vael/Icons/" + model.substr(model.rfind('/') + 1);
        Bakery::Register(
            path, icon.sources,
            [&icon] {
                return MakeIcon(*Resources::Load<BakedModel>(icon.model), icon.view, Size, Left).bytes;
            },
            Bakery::Round::Last);
        Resources::Register<Texture>(path, [path] {
            TextureInfo info = Texture::ForPictures();
            info.width = info.height = Size;
            info.wrap = TextureWrap::Clamp;
            info.keep = true; // for the interface's atlas
            return std::make_shared<Texture>(path, info, std::as_bytes(Bakery::Load(path)->Bytes()));
        });
        Resources::Register<Sprite>(
            path, [path] { return std::make_shared<Sprite>(*Sprite::Make(Resources::Load<Texture>(path))); });
    }
}
