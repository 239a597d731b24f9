#include "content/materials/Materials.h"
#include "content/models/collector/Collector.h"
#include "engine/graphics/Material.h"
#include "engine/resources/Resources.h"

namespace {

/// Registers a copy of a shared material with another colour, and with little dust, as it is used indoors.
void Dye(const char* path, const char* like, Colour colour, float smoothness, float grainSize,
         const char* shader = "Vael/Equipment") {
    Resources::Register<Material>(path, [=] {
        auto dyed = std::make_shared<Material>(*Resources::Load<Material>(like));
        dyed->SetShader(shader);
        dyed->Set("_BaseColor", colour);
        dyed->Set("_Smoothness", smoothness);
        dyed->Set("_GrainSize", grainSize);
        dyed->Set("_Dusty", 0.25f);
        return dyed;
    });
}

void AddLit(const char* path, Colour colour, float smoothness) {
    Resources::Register<Material>(path, [=] {
        auto made = std::make_shared<Material>("Lit");
        made->Set("_BaseColor", colour);
        made->Set("_Smoothness", smoothness);
        return made;
    });
}

} // namespace

void RegisterHallMaterials() {
    // A bluish white, because the light that the walls reflect is warm.
    AddLit(WhiteboardPaper, Colour::Bytes(238, 242, 246), 0.55f);
    AddLit(Greenery, Colour::Bytes(70, 104, 52), 0.4f);
    Dye(HomePaint, material::Hull, Colour::Bytes(62, 96, 104), 0.4f, 1.1f);
    Dye(HomeCloth, material::Cloth, Colour::Bytes(40, 74, 84), 0.1f, 0.3f);
    Dye(HomeFloor, material::Deck, Colour::Bytes(150, 152, 154), 0.5f, 0.9f, "Vael/HallFloor");
    Dye(HomeLine, material::Orange, Colour::Bytes(202, 108, 20), 0.4f, 1.1f);
}
