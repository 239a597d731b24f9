#include "play/player/body/HeldItems.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/resources/Resources.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/hand/VaelBrush.h"
#include "play/tools/hand/VaelToolDustGauge.h"
#include "play/tools/pose/PoseMaths.h"
#include "rules/numbers/Layers.h"
#include "rules/numbers/LightBits.h"
#include "world/VaelWorld.h"

namespace {
// How quickly the hands take hold of a thing, and how quickly a tool is raised when the astronaut leaves the
// ground and lowered when they land. In shares per second.
constexpr float HoldRate = 5, RaiseRate = 2.5f, LowerRate = 6;
} // namespace

void HeldItems::Pose(VaelToolHoldPose& hold) {
    const AstronautState& state = visual.state;
    bool inSight = visual.SeenFromOutside() && !visual.hiddenForView && state.OnFoot();
    PoseCapsule(hold, inSight && state.carrying);
    // Crewmates are shown with their mug in an armchair, too; the player at this computer isn't.
    bool sits = state.lounge == AstronautState::Lounge::Seated && !visual.walker && !visual.hiddenForView;
    PoseMug(hold, (inSight || sits) && !state.carrying && state.mug > 0);
    bool holds =
        inSight && !state.carrying && state.mug == 0 && state.tool && state.tool->HeldInThirdPerson();
    ShowTool(holds ? state.tool : nullptr);

    bool cleansUnseen = !inSight && state.OnFoot() && !state.carrying;
    cleaningTool = state.cleaning && (holds || cleansUnseen) ? state.tool : nullptr;

    HoldForShadow(hold);
    if (!shown) {
        holdWeight = liftWeight = 0;
        return;
    }
    if (gauge) gauge->SetFill(state.toolFill);
    float seconds = Time::Delta();
    holdWeight = MoveTowards(holdWeight, 1, HoldRate * seconds);
    liftWeight =
        MoveTowards(liftWeight, state.grounded ? 0 : 1, (state.grounded ? LowerRate : RaiseRate) * seconds);
    hold.Apply(*shownTool, *shown, Smoothstep(holdWeight), Smoothstep(liftWeight));
    hold.ApplyCleaning(*shownTool, *shown, visual.CleaningPhase(),
                       Smoothstep(holdWeight) * visual.CleaningShare());
}

void HeldItems::PoseCapsule(VaelToolHoldPose& hold, bool carries) {
    if (carries && !capsule && visual.world) {
        capsule = Copy(visual.world->settings.droppedCapsulePrefab, "Held capsule - third person");
    }
    if (!capsule) return;
    capsule->SetActive(carries);
    capsuleWeight = carries ? MoveTowards(capsuleWeight, 1, HoldRate * Time::Delta()) : 0;
    if (!carries) return;
    if (auto* view = capsule->Get<VaelDustCanisterView>())
        view->ShowContents(visual.state.cargo, visual.state.capsuleFill);
    SceneObject* block = visual.state.cargo == VaelCargo::Stone ? capsule->Find("Stone") : nullptr;
    if (block)
        hold.ApplyBlock(*capsule, *block, Smoothstep(capsuleWeight));
    else
        hold.ApplyCapsule(*capsule, Smoothstep(capsuleWeight));
}

void HeldItems::PoseMug(VaelToolHoldPose& hold, bool holds) {
    if (holds && !mug && visual.animator)
        mug = VaelCoffee::MakeMug(visual.animator->Object(), "Held coffee - third person");
    if (!mug) return;
    mug->SetActive(holds);
    mugWeight = holds ? MoveTowards(mugWeight, 1, HoldRate * Time::Delta()) : 0;
    if (!holds) return;
    VaelCoffee::SetLevel(*mug, VaelCoffee::LevelOf(visual.state.mug));
    hold.ApplyMug(*mug, Smoothstep(mugWeight));
}

/// In first person, the player sees the tool in front of the camera. Their body only casts its shadow, so it
/// must hold the tool in the same place. The arms reach for a broom only while it sweeps.
void HeldItems::HoldForShadow(VaelToolHoldPose& hold) {
    constexpr float PoleBehind = 0.12f; // metres by which the pole extends behind the right hand
    if (pole) pole->SetActive(false);
    auto* brush = visual.SeenFromOutside() || !visual.state.tool ? nullptr : visual.Object().Get<VaelBrush>();
    auto grips = brush ? brush->ViewModelGrips() : std::nullopt;
    if (!grips) return;
    if (visual.state.tool->cleaningStyle == VaelToolDefinition::CleaningStyle::Scrub)
        return hold.Hold(DVec3(grips->right), grips->rightAxis, 1);
    float weight = grips->use * visual.CleaningShare();
    if (weight <= 0) return;
    DVec3 grip(grips->right), start = hold.Reach(grip, weight);
    if (weight > 0.5f) ShowPole(start - Normalize(grip - start) * double(PoleBehind), grip);
}

void HeldItems::ShowPole(DVec3 from, DVec3 to) {
    constexpr float Thickness = 0.034f;
    if (!pole) {
        pole = SceneObject::Create("Broom pole - first-person shadow", &visual.Object());
        pole->SetLayer(layer::NeverHit);
        auto& renderer = pole->Add<MeshRenderer>(Mesh::Cylinder(), std::make_shared<Material>("Lit"));
        renderer.options.castShadows = CastShadows::Only;
        renderer.options.lightMask = light_bit::OwnBody;
    }
    Vec3 way = Way(from, to);
    pole->SetActive(true);
    pole->SetPose((from + to) * 0.5, FromTo(Up, way));
    pole->SetLocalScale({Thickness, Length(way) / 2, Thickness}); // the cylinder is 2 m high and 1 m wide
}

void HeldItems::Hide() {
    if (pole) pole->SetActive(false);
    if (capsule) capsule->SetActive(false);
    if (mug) mug->SetActive(false);
    ShowTool(nullptr);
    cleaningTool = nullptr;
    holdWeight = liftWeight = capsuleWeight = mugWeight = 0;
}

void HeldItems::Warm(const ToolPtr& tool) {
    if (tool && tool->HeldInThirdPerson() && tool != shownTool) CopyOf(*tool);
}

void HeldItems::ShowTool(const ToolPtr& tool) {
    if (tool == shownTool) return;
    if (shown) shown->SetActive(false);
    shownTool = tool;
    shown = tool ? CopyOf(*tool) : nullptr;
    gauge = shown ? shown->InChildren<VaelToolDustGauge>() : nullptr;
    if (!shown) return;
    shown->SetLocalScale(Vec3(tool->visualScale));
    shown->SetActive(true);
}

SceneObject* HeldItems::CopyOf(const VaelToolDefinition& tool) {
    Ref<SceneObject>& copy = copies[tool.prefab];
    if (!copy) copy = Copy(tool.prefab, "Held tool - third person");
    return copy;
}

/// Makes an inactive copy of the template at `path`. Nothing can collide with it.
SceneObject* HeldItems::Copy(const std::string& path, const char* name) {
    auto model = Resources::Load<Template>(path);
    if (!model || !visual.animator) return nullptr;
    SceneObject& copy = model->CreateInactive(&visual.animator->Object());
    copy.SetName(name);
    copy.SetLayerOfTree(layer::NeverHit);
    for (Collider* collider : copy.AllInChildren<Collider>()) collider->DestroyNow();
    return &copy;
}
