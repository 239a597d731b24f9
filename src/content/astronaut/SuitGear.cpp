#include "content/astronaut/SuitGear.h"
#include "content/astronaut/model/AstronautBody.h"
#include "content/astronaut/model/GearModel.h"
#include "content/kit/ModelLibrary.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/resources/Resources.h"
#include "play/player/body/VaelSuitGearPiece.h"
#include "play/player/body/VaelSuitGearView.h"

#include <algorithm>

namespace {

constexpr const char *Lit = "Vael/SuitGear/Lit", *Dark = "Vael/SuitGear/Dark", *Flame = "Vael/SuitGear/Flame";

std::shared_ptr<Material> MakeLight(Colour colour, Vec4 glow) {
    auto light = std::make_shared<Material>("Lit");
    light->Set("_BaseColor", colour);
    light->Set("_EmissionColor", glow);
    light->Set("_Smoothness", 0.6f);
    return light;
}

/// Returns the name of the bone that carries this piece of the jetpack or the boots.
const char* BoneOf(std::string_view piece) {
    return piece.starts_with("SuitGear_Jetpack") ? "Chest" : piece.ends_with("_L") ? "Foot.L" : "Foot.R";
}

void Dress(SceneObject& root) {
    for (SceneObject* part : root.Children()) {
        auto& piece = part->Add<VaelSuitGearPiece>();
        piece.bone = BoneOf(part->Name());
        auto bones = astronaut::Bones();
        auto bone =
            std::find_if(bones.begin(), bones.end(), [&](auto& known) { return known.name == piece.bone; });
        // Bones aren't turned in the sculpted pose, so a piece's place relative to its bone is the difference
        // of their places.
        piece.localPosition = part->LocalPosition() - bone->place;
        piece.localRotation = part->LocalRotation();
        if (part->Name().find("Pip") == std::string::npos && part->Name().find("Glow") == std::string::npos)
            continue;
        piece.lit = Resources::Load<Material>(Lit);
        piece.dark = Resources::Load<Material>(Dark);
        part->Get<Renderer>()->SetMaterial(piece.dark);
    }
}

} // namespace

void RegisterSuitGear() {
    Resources::Register<Material>(Lit, [] { return MakeLight({0.75f, 1, 0.95f}, {0.5f, 2.6f, 2.2f, 1}); });
    Resources::Register<Material>(Dark, [] { return MakeLight({0.1f, 0.14f, 0.14f}, Vec4(0)); });
    Resources::Register<Material>(Flame, [] { return std::make_shared<Material>("Vael/Flame"); });
    RegisterModel(VaelSuitGearView::ModelPath, "astronaut/model", MakeSuitGear, Dress);
}
