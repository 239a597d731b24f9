#include "content/models/machines/MachineMaterials.h"
#include "Game.h"
#include "content/materials/Materials.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

namespace {

void Register(const char* path, const char* shader, void (*fill)(Material&) = nullptr) {
    Resources::Register<Material>(path, [=] {
        auto made = std::make_shared<Material>(shader);
        if (made->Knows("_GrainMap")) // of things that lie about
            made->Set("_GrainMap", Resources::Load<Material>(material::Dust)->GetTexture("_GrainMap"));
        if (fill) fill(*made);
        return made;
    });
}

} // namespace

void RegisterMachineMaterials() {
    Register(material::LevelLamps, "Vael/LevelLamps");
    Register(material::SightDust, "Vael/SightFill");
    Register(material::SightSand, "Vael/SightFill",
             [](Material& sand) { sand.Set("_BaseColor", Colour::Bytes(186, 164, 126)); });
    Register(material::Slats, "Vael/MachineBeltSlats");
}
