#include "content/astronaut/Astronaut.h"
#include "content/astronaut/EyeSheet.h"
#include "content/astronaut/model/AstronautModel.h"
#include "content/astronaut/model/SuitParts.h"
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/resources/Resources.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/look/VaelAstronautAppearance.h"
#include "rules/numbers/Layers.h"

namespace {

/// A material for the suit, with the same grain as one of the common materials.
std::shared_ptr<Material> MakeSuit(const char* grain, float grainSize, float smoothness, float wear) {
    auto suit = std::make_shared<Material>("Vael/Suit");
    suit->Set("_GrainMap", Resources::Load<Material>(grain)->GetTexture("_GrainMap"));
    suit->Set("_GrainSize", grainSize);
    suit->Set("_Smoothness", smoothness);
    suit->Set("_Wear", wear);
    return suit;
}

std::shared_ptr<Texture> MakeEyeSheet() {
    TextureInfo info = Texture::ForPictures();
    info.width = info.height = EyeSheetSize;
    info.format = TextureFormat::RGBA8;
    info.wrap = TextureWrap::Clamp;
    std::vector<uint8_t> texels = PaintEyeSheet();
    return std::make_shared<Texture>("eyes", info, std::as_bytes(std::span(texels)));
}

std::shared_ptr<Material> MakeVisor() {
    auto visor = std::make_shared<Material>("Vael/Visor");
    visor->Set("_EyeSheet", Resources::Load<Texture>("Vael/Astronaut/Eyes"));
    return visor;
}

void Dress(SceneObject& root) {
    root.Add<Skeleton>().MapByName();
    root.Add<Animator>();
    auto& appearance = root.Add<VaelAstronautAppearance>();
    for (SkinnedRenderer* part : root.AllInChildren<SkinnedRenderer>()) appearance.suitParts.push_back(part);
    if (SceneObject* visor = root.FindDeep("Visor")) appearance.eyes = visor->Get<MeshRenderer>();
}

} // namespace

void RegisterAstronaut() {
    VaelRemotePlayer::SetModel(AddAstronaut);
    Resources::Register<Material>(suit_material::Fabric,
                                  [] { return MakeSuit(material::Cloth, 0.12f, 0.12f, 0); });
    Resources::Register<Material>(suit_material::Shell,
                                  [] { return MakeSuit(material::White, 0.3f, 0.55f, 1); });
    Resources::Register<Material>(suit_material::Visor, MakeVisor);
    Resources::Register<Texture>("Vael/Astronaut/Eyes", MakeEyeSheet);
    RegisterModel("Vael/Astronaut", "astronaut/model", MakeAstronaut, Dress);
}

VaelPlayerVisual& AddAstronaut(SceneObject& body) {
    constexpr float FeetBelowMiddle = 1.01f; // metres
    SceneObject& model = Resources::Load<Template>("Vael/Astronaut")->Create(&body);
    model.SetLocalPosition({0, -FeetBelowMiddle, 0});
    model.SetLayerOfTree(layer::NeverHit);
    VaelPlayerVisual& visual = body.Add<VaelPlayerVisual>();
    visual.animator = model.Get<Animator>();
    visual.trim = model.FindDeep("Trim")->Get<SkinnedRenderer>();
    visual.motions = *Resources::Load<AstronautMotions>("Vael/Astronaut");
    return visual;
}
