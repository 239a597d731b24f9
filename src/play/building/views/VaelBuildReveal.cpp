#include "play/building/views/VaelBuildReveal.h"
#include "engine/core/Time.h"
#include "engine/graphics/ModelMarks.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <map>

namespace {

constexpr float Margin = 0.02f; // metres that the effect goes beyond the structure's bottom and top
constexpr float DissolvingLift = 0.7f;
constexpr Colour DissolvingEdge{3.2f, 0.55f, 0.3f, 1}, DissolvingTint{1, 0.3f, 0.2f, 0.16f};

} // namespace

float VaelBuildReveal::GrowingSeconds(float height) { return Clamp(0.55f + 0.16f * height, 0.6f, 1.6f); }
float VaelBuildReveal::DissolvingSeconds(float height) { return Clamp(0.5f + 0.14f * height, 0.6f, 1.3f); }

void VaelBuildReveal::Grow(SceneObject& view) {
    if (auto* running = view.Get<VaelBuildReveal>()) running->DestroyNow();
    auto& reveal = view.Add<VaelBuildReveal>();
    if (!reveal.Begin(false)) reveal.Destroy();
}

void VaelBuildReveal::Dissolve(SceneObject& view) {
    if (auto* running = view.Get<VaelBuildReveal>()) running->DestroyNow();
    std::vector<SceneObject*> all{&view};
    for (size_t i = 0; i < all.size(); i++) {
        for (Component* part : all[i]->Components()) {
            if (!part->Type().IsA(TypeOf<Renderer>())) part->SetEnabled(false);
        }
        for (SceneObject* child : all[i]->Children()) all.push_back(child);
    }
    if (!view.Add<VaelBuildReveal>().Begin(true)) view.Destroy();
}

bool VaelBuildReveal::Begin(bool dissolves) {
    dissolving = dissolves;
    Vec3 place = Object().Position(), axis = Normalize(place);
    float low = 1e9f, high = -1e9f;
    std::map<Material*, std::shared_ptr<Material>> copies;
    for (MeshRenderer* shown : Object().AllInChildren<MeshRenderer>(false)) {
        if (!shown->Running() || !shown->mesh) continue;
        Bounds bounds = shown->LocalBounds();
        for (int corner = 0; corner < 8; corner++) {
            Vec3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
            Vec3 point = shown->Object().PointToWorld(bounds.Centre() + side * bounds.Extents()) - place;
            low = std::min(low, Dot(point, axis));
            high = std::max(high, Dot(point, axis));
        }
        parts.push_back({shown, shown->materials});
        for (auto& material : shown->materials) {
            auto& copy = copies[material.get()];
            if (!copy) {
                copy = std::make_shared<Material>(*material);
                copy->SetKeyword("REVEAL", true);
                cut.push_back(copy);
            }
            material = copy;
        }
    }
    if (parts.empty()) return false;
    height = high - low;
    seconds = dissolving ? DissolvingSeconds(height) : GrowingSeconds(height);
    cut.push_back(std::make_shared<Material>("Vael/BuildRevealGhost"));
    if (dissolving) cut.back()->Set("_BaseColor", DissolvingTint);
    for (auto& material : cut) {
        material->Set("_RevealOrigin", place + axis * low);
        material->Set("_RevealAxis", axis);
        if (dissolving) material->Set("_RevealGlow", DissolvingEdge);
    }
    Show(dissolving ? height + Margin : -Margin, 1, 0);
    return true;
}

void VaelBuildReveal::Show(float to, float fade, float lift) {
    for (auto& material : cut) material->Set("_RevealCut", to);
    cut.back()->Set("_RevealFade", fade);
    cut.back()->Set("_RevealLift", lift);
}

void VaelBuildReveal::LateUpdate() {
    if (cut.empty()) return;
    elapsed += Time::Delta();
    float t = Clamp01(elapsed / seconds);
    if (dissolving) {
        // Dissolving begins slowly, so that the player sees what they have removed.
        float gone = Clamp01(t * t * (0.6f + 0.4f * t));
        Show(Lerp(height + Margin, -Margin, gone), 1 - t, DissolvingLift * t);
    } else {
        float left = 1 - t;
        Show(Lerp(-Margin, height + Margin, Clamp01(1 - left * left * (1 - 0.35f * t))), 1, 0);
    }
    if (t < 1) return DrawOver(Object(), cut.back());
    if (dissolving)
        Object().Destroy();
    else
        Destroy();
}

void VaelBuildReveal::OnDestroyed() {
    for (Part& part : parts) {
        if (part.renderer) part.renderer->materials = std::move(part.materials);
    }
    parts.clear();
    cut.clear();
}
