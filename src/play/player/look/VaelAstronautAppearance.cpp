#include "play/player/look/VaelAstronautAppearance.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Random.h"

void VaelAstronautAppearance::OnCreated() {
    VaelAstronautLook::LocalChanged().Add(this, &VaelAstronautAppearance::ShowLocal);
}

void VaelAstronautAppearance::OnEnabled() {
    ShowLocal();
    if (!followLocal && look) Show(*look);
}

void VaelAstronautAppearance::ShowLocal() {
    if (followLocal) Show(VaelAstronautLook::Local());
}

void VaelAstronautAppearance::Show(const VaelAstronautLook& shown) {
    look = shown;
    if (suitMaterials.empty() && !eyeMaterial) TakeMaterials();
    for (auto& [shared, own] : suitMaterials) Paint(*own);
    if (!eyeMaterial) return;
    eyeMaterial->Set("_EyeStyle", float(eyeOverride >= 0 ? eyeOverride : look->eyes));
    eyeMaterial->Set("_EyeColor", look->eyeColor);
}

void VaelAstronautAppearance::Paint(Material& suit) const {
    suit.Set("_SuitSource", VaelAstronautLook::SuitSource);
    suit.Set("_SuitColor", look->suitColor);
}

/// Gives this body its own copies of the model's materials, so that painting them doesn't change other
/// bodies.
void VaelAstronautAppearance::TakeMaterials() {
    for (Renderer* part : suitParts) {
        if (part) Wear(*part);
    }
    if (!eyes || !eyes->MaterialOf(0)) return;
    eyeMaterial = std::make_shared<Material>(*eyes->MaterialOf(0));
    eyeMaterial->Set("_BlinkSeed", random::Range(0.0f, 4.7f));
    eyes->SetMaterial(eyeMaterial);
}

void VaelAstronautAppearance::Wear(Renderer& part) {
    for (auto& material : part.materials) {
        if (!material || !material->Knows("_SuitColor")) continue;
        auto& own = suitMaterials[material];
        if (!own) {
            own = std::make_shared<Material>(*material);
            if (look) Paint(*own);
        }
        material = own;
    }
}

void VaelAstronautAppearance::ShowCrewmate(const VaelAstronautLook* theirs) {
    followLocal = false;
    if (theirs && !(look && look->Same(*theirs))) Show(*theirs);
}

void VaelAstronautAppearance::OverrideEyes(int style) {
    eyeOverride = style;
    if (look) Show(*look);
}
