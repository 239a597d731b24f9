#include "content/astronaut/Astronaut.h"
#include "content/astronaut/model/AstronautModel.h"
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/graphics/Material.h"
#include "engine/resources/Resources.h"
#include "player/body/VaelPlayerVisual.h"
#include "world/Layers.h"

namespace {

std::shared_ptr<Material> MakeFabric() {
    auto fabric = std::make_shared<Material>("Vael/Suit");
    fabric->Set("_GrainMap", Resources::Load<Material>(material::Cloth)->GetTexture("_GrainMap"));
    fabric->Set("_GrainSize", 0.12f);
    return fabric;
}

void Dress(SceneObject& root) {
    root.Add<Skeleton>().MapByName();
    root.Add<Animator>();
}

} // namespace

void RegisterAstronaut() {
    Resources::Register<Material>(suit_material::Fabric, MakeFabric);
    RegisterModel("Vael/Astronaut", "astronaut/model", MakeAstronaut, Dress);
}

VaelPlayerVisual& AddAstronaut(SceneObject& body) {
    constexpr float FeetBelowMiddle = 1.01f; // metres
    SceneObject& model = Resources::Load<Template>("Vael/Astronaut")->Create(&body);
    model.SetLocalPosition({0, -FeetBelowMiddle, 0});
    model.SetLayerOfTree(layer::NeverHit);
    VaelPlayerVisual& visual = body.Add<VaelPlayerVisual>();
    visual.animator = model.Get<Animator>();
    visual.motions = *Resources::Load<AstronautMotions>("Vael/Astronaut");
    return visual;
}
