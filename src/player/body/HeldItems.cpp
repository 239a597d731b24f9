#include "player/body/HeldItems.h"
#include "engine/animation/Animator.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/resources/Resources.h"
#include "player/body/VaelPlayerVisual.h"
#include "world/Layers.h"

namespace {
constexpr float HoldRate = 5, RaiseRate = 2.5f, LowerRate = 6; // shares a second
}

void HeldItems::Pose(VaelToolHoldPose& hold) {
    const AstronautState& state = visual.state;
    bool inSight = visual.SeenFromOutside() && !state.mounted && !state.climbing;
    if (state.carrying) NOT_BUILT_YET("carried capsules");
    bool holds = inSight && !state.carrying && state.tool && state.tool->HeldInThirdPerson();
    ShowTool(holds ? state.tool : nullptr);

    bool cleansUnseen = !inSight && !state.mounted && !state.climbing && !state.carrying;
    cleaningTool = state.cleaning && (holds || cleansUnseen) ? state.tool : nullptr;

    if (!shown) {
        holdWeight = liftWeight = 0;
        return;
    }
    float seconds = Time::Delta();
    holdWeight = MoveTowards(holdWeight, 1, HoldRate * seconds);
    liftWeight = MoveTowards(liftWeight, state.grounded ? 0 : 1, (state.grounded ? LowerRate : RaiseRate) * seconds);
    hold.Apply(*shownTool, *shown, Smoothstep(holdWeight), Smoothstep(liftWeight));
    hold.ApplyCleaning(*shownTool, *shown, visual.CleaningPhase(), Smoothstep(holdWeight) * visual.CleaningShare());
}

void HeldItems::Hide() {
    ShowTool(nullptr);
    cleaningTool = nullptr;
    holdWeight = liftWeight = 0;
}

void HeldItems::Warm(const ToolPtr& tool) {
    if (tool && tool->HeldInThirdPerson() && tool != shownTool) CopyOf(*tool);
}

void HeldItems::ShowTool(const ToolPtr& tool) {
    if (tool == shownTool) return;
    if (shown) shown->SetActive(false);
    shownTool = tool;
    shown = tool ? CopyOf(*tool) : nullptr;
    if (!shown) return;
    shown->SetLocalScale(Vec3(tool->visualScale));
    shown->SetActive(true);
}

SceneObject* HeldItems::CopyOf(const VaelToolDefinition& tool) {
    Ref<SceneObject>& copy = copies[tool.prefab];
    if (copy) return copy;
    auto model = Resources::Load<Template>(tool.prefab);
    if (!model || !visual.animator) return nullptr;
    copy = model->CreateInactive(&visual.animator->Object());
    copy->SetName("Held tool - third person");
    copy->SetLayerOfTree(layer::NeverHit);
    for (Collider* collider : copy->AllInChildren<Collider>()) collider->DestroyNow();
    return copy;
}
