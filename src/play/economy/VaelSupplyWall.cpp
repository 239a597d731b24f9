#include "play/economy/VaelSupplyWall.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "rules/tools/GameTools.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/tools/WorldInventories.h"

namespace {

constexpr double LookSeconds = 0.5;
// A tool that the player takes off their tool belt appears `Returned` metres off the wall, and nears it at
// `SettleRate` per second. One that was just bought hops `Joy` metres off the wall and back within
// `HopSeconds`.
constexpr float Returned = 0.12f, Joy = 0.09f;
constexpr float SettleRate = 12, HopSeconds = 0.7f;

} // namespace

void VaelSupplyWall::OnCreated() {
    for (const VaelToolDefinition& tool : GameTools()) {
        for (const VaelToolDefinition::Hook& hook : tool.hooks) {
            SceneObject* object = Object().FindDeep(hook.part);
            if (!object) continue;
            Copy& copy = copies.emplace_back();
            copy.tool = tool.toolId;
            copy.spare = &hook != &tool.hooks.front();
            copy.object = object;
            copy.rest = DVec3(object->LocalPosition());
            for (Renderer* renderer : object->AllInChildren<Renderer>())
                copy.parts.push_back({renderer, renderer->materials});
        }
    }
}

void VaelSupplyWall::Celebrate(std::string_view tool) {
    for (Copy& copy : copies) {
        if (copy.tool == tool) copy.hop = 1;
    }
}

void VaelSupplyWall::LateUpdate() {
    if (Time::Unscaled() >= nextLook) Resolve();
    for (Copy& copy : copies) {
        if (!copy.object || (copy.lift == 0 && copy.hop == 0)) continue;
        copy.hop = MoveTowards(copy.hop, 0, Time::UnscaledDelta() / HopSeconds);
        copy.lift = copy.lift < 0.001f ? 0 : Lerp(copy.lift, 0, Ease(SettleRate, Time::UnscaledDelta()));
        // The wall's forward axis points into the hall.
        float off = copy.lift + Joy * std::sin(Pi * copy.hop);
        copy.object->SetLocalPosition(copy.rest + DVec3(0, off / 4, off));
    }
}

void VaelSupplyWall::Resolve() {
    nextLook = Time::Unscaled() + LookSeconds;
    const VaelWorld* world = FindFirst<VaelWorld>();
    if (!world) return;
    PlayerId player = VaelCrew::LocalPlayerId();
    for (Copy& copy : copies) {
        bool owned = world->inventories.OwnsTool(player, copy.tool);
        bool onBelt = owned && world->inventories.OnBelt(player, copy.tool);
        if (owned != copy.owned) Show(copy, owned);
        if (copy.spare || onBelt == copy.onBelt) continue;
        if (copy.onBelt) copy.lift = Returned;
        copy.onBelt = onBelt;
        if (copy.object) copy.object->SetActive(!onBelt);
    }
}

/// Returns a grey copy of a material. Light parts stay lighter than dark ones, so that players recognise the
/// tool.
std::shared_ptr<Material> VaelSupplyWall::Greyed(const std::shared_ptr<Material>& full) {
    std::shared_ptr<Material>& made = greyed[full.get()];
    if (made || !full) return made;
    made = std::make_shared<Material>(*full);
    Colour colour = full->GetColour("_BaseColor");
    float light = 0.3f * colour.r + 0.59f * colour.g + 0.11f * colour.b;
    made->Set("_BaseColor",
              Colour(0.55f * light + 0.08f, 0.55f * light + 0.09f, 0.57f * light + 0.1f, colour.a));
    made->Set("_EmissionColor", Vec4(0));
    return made;
}

void VaelSupplyWall::Show(Copy& copy, bool owned) {
    copy.owned = owned;
    for (Copy::Part& part : copy.parts) {
        if (!part.renderer) continue;
        part.renderer->materials = part.materials;
        if (owned) continue;
        for (std::shared_ptr<Material>& material : part.renderer->materials) material = Greyed(material);
    }
}
