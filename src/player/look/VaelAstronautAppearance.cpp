#include "player/look/VaelAstronautAppearance.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Random.h"

#include <map>

void VaelAstronautAppearance::OnEnabled() {
    if (followLocal) {
        VaelAstronautLook::LocalChanged().Add(this, &VaelAstronautAppearance::ShowLocal);
        ShowLocal();
    } else if (look) {
        Show(*look);
    }
}

void VaelAstronautAppearance::OnDisabled() {
    VaelAstronautLook::LocalChanged().Remove(this, &VaelAstronautAppearance::ShowLocal);
}

void VaelAstronautAppearance::ShowLocal() { Show(VaelAstronautLook::Local()); }

void VaelAstronautAppearance::Show(const VaelAstronautLook& shown) {
    look = shown;
    if (suitMaterials.empty() && !eyeMaterial) TakeMaterials();
    for (auto& material : suitMaterials) {
        material->Set("_SuitSource", VaelAstronautLook::SuitSource);
        material->Set("_SuitColor", look->suitColor);
    }
    if (!eyeMaterial) return;
    eyeMaterial->Set("_EyeStyle", float(eyeOverride >= 0 ? eyeOverride : look->eyes));
    eyeMaterial->Set("_EyeColor", look->eyeColor);
}

/// Gives this body materials of its own, as many as the model has; others keep wearing the shared ones.
void VaelAstronautAppearance::TakeMaterials() {
    std::map<Material*, std::shared_ptr<Material>> copies;
    for (Renderer* part : suitParts) {
        if (!part) continue;
        for (auto& material : part->materials) {
            if (!material || !material->Knows("_SuitColor")) continue;
            auto& copy = copies[material.get()];
            if (!copy) suitMaterials.push_back(copy = std::make_shared<Material>(*material));
            material = copy;
        }
    }
    if (!eyes || !eyes->MaterialOf(0)) return;
    eyeMaterial = std::make_shared<Material>(*eyes->MaterialOf(0));
    eyeMaterial->Set("_BlinkSeed", random::Range(0.0f, 4.7f));
    eyes->SetMaterial(eyeMaterial);
}

void VaelAstronautAppearance::ShowCrewmate(const VaelAstronautLook* theirs) {
    followLocal = false;
    VaelAstronautLook::LocalChanged().Remove(this, &VaelAstronautAppearance::ShowLocal);
    if (theirs && !(look && look->Same(*theirs))) Show(*theirs);
}

void VaelAstronautAppearance::OverrideEyes(int style) {
    eyeOverride = style;
    if (look) Show(*look);
}
