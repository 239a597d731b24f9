#include "content/models/machines/MachineMaterials.h"
#include "Game.h"
#include "content/materials/Materials.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"

namespace {

void Register(const char* path, const char* shader) {
    Resources::Register<Material>(path, [=] {
        auto made = std::make_shared<Material>(shader);
        if (made->Knows("_GrainMap")) // these surfaces have the same grain as dust
            made->Set("_GrainMap", Resources::Load<Material>(material::Dust)->GetTexture("_GrainMap"));
        return made;
    });
}

} // namespace

void RegisterMachineMaterials() {
    Register(material::LevelLamps, "Vael/LevelLamps");
    Register(material::SightFill, "Vael/SightFill");
    Register(material::Slats, "Vael/MachineBeltSlats");
}
