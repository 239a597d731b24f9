#include "play/capsules/view/VaelDustCanisterView.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "rules/numbers/Layers.h"
#include "world/VaelWorld.h"

namespace {

constexpr float LeastFill = 0.002f; // even a nearly empty capsule shows a sliver of dust
constexpr float GlowSeconds = 30, HeatStep = 0.01f;

} // namespace

void VaelDustCanisterView::OnCreated() {
    if ((dust = Object().Find("Dust"))) dustRenderer = dust->Get<MeshRenderer>();
    if (SceneObject* lamps = Object().Find("Gauge")) gauge = lamps->Get<MeshRenderer>();
    if ((stone = Object().Find("Stone"))) stoneRenderer = stone->Get<MeshRenderer>();
    if (dustRenderer && dustRenderer->MaterialOf(0))
        dustTexture = dustRenderer->MaterialOf(0)->GetTexture("_BaseMap");
    for (Collider* collider : Object().AllInChildren<Collider>()) colliders.emplace_back(collider);
}

void VaelDustCanisterView::Bind(VaelWorld& boundWorld, CapsuleId boundId) {
    world = boundWorld;
    id = boundId;
    SetPassesThrough(false);
}

void VaelDustCanisterView::Show(const VaelDroppedCanister& capsule, DVec3 position, Quat rotation) {
    Object().SetPose(position, rotation);
    if (VaelInteriorLit::Room now = VaelInteriorLit::RoomAt(position); now != room) {
        VaelInteriorLit::Mark(Object(), now);
        room = now;
    }
    ShowContents(capsule);
}

void VaelDustCanisterView::ShowContents(const VaelDroppedCanister& capsule) {
    ShowContents(capsule.cargo, CapsuleFill(capsule));
    if (capsule.cargo == VaelCargo::Stone) ShowHeat(capsule.createdAt);
}

void VaelDustCanisterView::ShowContents(VaelCargo cargo, float fill) {
    if (cargo != shownCargo) ShowCargo(cargo);
    if (cargo == VaelCargo::Stone) return;
    if (dustRenderer) {
        dust->SetLocalScale({1, std::max(fill, LeastFill), 1});
        // The dust's texture stays in place while the dust's surface rises or sinks.
        dustRenderer->values.Set("_DustSpace", Inverse(Object().WorldMatrix()));
        dustRenderer->values.Set("_DustMapping", 1.0f);
    }
    if (!gauge || gaugeLevels.empty()) return;
    int level = Clamp(int(fill * 10 + 0.001f), 0, int(gaugeLevels.size()) - 1);
    if (level == shownLevel) return;
    shownLevel = level;
    gauge->mesh = gaugeLevels[size_t(level)];
}

void VaelDustCanisterView::ShowCargo(VaelCargo cargo) {
    shownCargo = cargo;
    shownHeat = -1;
    bool block = cargo == VaelCargo::Stone && stone;
    for (SceneObject* child : Object().Children()) child->SetActive((child == stone.Get()) == block);
    Object().ForEach<MeshRenderer>([&](MeshRenderer& renderer) { renderer.SetEnabled(!block); });
    Object().ForEach<Collider>([&](Collider& collider) { collider.SetEnabled(!block); });
    if (dustRenderer)
        dustRenderer->values.Set("_BaseMap",
                                 cargo == VaelCargo::Sand && sandTexture ? sandTexture : dustTexture);
}

/// A pressed block comes out glowing and cools down, fastest at first.
void VaelDustCanisterView::ShowHeat(double madeAt) {
    if (!stoneRenderer) return;
    float left = 1 - Clamp01(float(Time::Now() - madeAt) / GlowSeconds), heat = left * left;
    if (std::abs(heat - shownHeat) < HeatStep) return;
    shownHeat = heat;
    stoneRenderer->values.Set("_EmissionColor", stoneGlow * heat);
}

void VaelDustCanisterView::SetPassesThrough(bool on) {
    if (on == passesThrough) return;
    passesThrough = on;
    for (Collider* collider : colliders) {
        if (collider) collider->SetTrigger(on);
    }
}

void VaelDustCanisterView::MakeLifeless() {
    Object().SetLayerOfTree(layer::NeverHit);
    for (Collider* collider : colliders) {
        if (collider) collider->DestroyNow();
    }
    colliders.clear();
}
