#include "play/player/body/VaelSuitGearView.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/body/VaelSuitGearPiece.h"
#include "play/player/look/VaelAstronautAppearance.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/HideReasons.h"
#include "rules/numbers/Layers.h"
#include "services/audio/VaelOneShot.h"

namespace {
constexpr float FlameRise = 14, FlameFall = 8; // how quickly flames grow and shrink: shares per second
constexpr float LeastFlame = 0.02f;
constexpr float BurstVolume = 0.8f, BurstHeard = 70; // a burst is heard up to `BurstHeard` metres away
} // namespace

void VaelSuitGearView::Piece::Show(bool on) const {
    if (object && object->ActiveSelf() != on) object->SetActive(on);
}

void VaelSuitGearView::Piece::Light(bool on) const {
    auto* place = object ? object->Get<VaelSuitGearPiece>() : nullptr;
    if (place && place->lit && renderer) renderer->SetMaterial(on ? place->lit : place->dark);
}

void VaelSuitGearView::OnCreated() { visual = Object().Get<VaelPlayerVisual>(); }

void VaelSuitGearView::OnDestroyed() {
    for (const Piece& piece : all) {
        if (piece.object) piece.object->Destroy();
    }
}

/// Hangs the gear on the model's bones. False if the astronaut has no model yet, or the gear's model can't be
/// loaded.
bool VaelSuitGearView::Build() {
    if (built) return true;
    if (!visual || !visual->animator) return false;
    auto gear = Resources::Load<Template>(ModelPath);
    if (!gear) {
        SetEnabled(false);
        return false;
    }
    SceneObject& model = visual->animator->Object();
    body = model.InChildren<SkinnedRenderer>();
    SceneObject& pieces = gear->CreateInactive(&model);
    for (VaelSuitGearPiece* place : pieces.AllInChildren<VaelSuitGearPiece>()) {
        if (SceneObject* bone = model.FindDeep(place->bone)) Attach(place->Object(), *place, *bone);
    }
    pieces.Destroy();
    return built = true;
}

void VaelSuitGearView::Attach(SceneObject& object, const VaelSuitGearPiece& place, SceneObject& bone) {
    object.SetParent(&bone, Keep::LocalPose);
    object.SetLocalPose(DVec3(place.localPosition), place.localRotation, place.localScale);
    object.SetLayerOfTree(layer::NeverHit);
    Piece piece{object, object.Get<Renderer>()};
    all.push_back(piece);
    auto* appearance = visual->animator->Object().Get<VaelAstronautAppearance>();
    if (appearance && piece.renderer) appearance->Wear(*piece.renderer);

    std::string_view name = object.Name();
    for (size_t i = 0; i < pips.size(); i++) {
        if (name == "SuitGear_Jetpack_Pip_" + std::to_string(i + 1)) pips[i] = piece;
    }
    for (size_t side = 0; side < 2; side++) {
        std::string end = side == 0 ? "_L" : "_R";
        if (name == "SuitGear_Boot" + end) boots[side] = piece;
        if (name == "SuitGear_Boot_Glow" + end) glows[side] = piece;
        if (name == "SuitGear_Jetpack_Flame" + end) flames[side] = {piece, place.localScale};
    }
    if (name == "SuitGear_Jetpack") jetpack = piece;
}

void VaelSuitGearView::LateUpdate() {
    if (!Build()) return;
    const AstronautState& state = visual->state;
    // In an armchair, the jetpack's nozzles would stick out of the chair's back.
    bool jetpackWorn = state.jetpackWorn && state.lounge != AstronautState::Lounge::Seated;
    jetpack.Show(jetpackWorn);
    for (const Piece& pip : pips) pip.Show(jetpackWorn);
    for (const Piece& boot : boots) boot.Show(state.bootsWorn);
    for (const Piece& glow : glows) glow.Show(state.bootsWorn);
    if (state.jetpackWorn && state.boostsLeft != shownBoosts) {
        shownBoosts = state.boostsLeft;
        for (size_t i = 0; i < pips.size(); i++) pips[i].Light(int(i) < shownBoosts);
    }
    if (state.bootsOn != shownGlow) {
        shownGlow = state.bootsOn;
        for (const Piece& glow : glows) glow.Light(shownGlow);
    }
    FollowBody();

    // For the player at this computer, `WalkerMotion` plays the sound of the burst.
    bool starts = state.thrusting && !wasThrusting;
    wasThrusting = state.thrusting;
    auto sounds = starts && !visual->walker ? VaelOneShot::Library() : nullptr;
    if (sounds) VaelOneShot::Play(sounds->jetpackBurst, Object().ExactPosition(), BurstVolume, 1, BurstHeard);
    ShowFlames(state.jetpackWorn && state.thrusting);
}

void VaelSuitGearView::ShowFlames(bool thrusting) {
    flame = MoveTowards(flame, thrusting ? 1 : 0, (thrusting ? FlameRise : FlameFall) * Time::Delta());
    for (size_t i = 0; i < flames.size(); i++) {
        flames[i].Show(flame > LeastFlame);
        if (flame <= LeastFlame || !flames[i].object) continue;
        double now = Time::Now();
        float flicker = 1 + 0.12f * float(std::sin(53 * now + 1.7 * double(i))) +
                        0.06f * float(std::sin(91 * now + double(i)));
        flames[i].object->SetLocalScale(flames[i].scale * (flame * flicker));
    }
}

/// Hides, lights and shadows the gear like the body that wears it: in first person, in a cab, in halls.
void VaelSuitGearView::FollowBody() {
    if (!body) return;
    bool onlyShadow = body->options.castShadows == CastShadows::Only;
    for (const Piece& piece : all) {
        if (!piece.renderer) continue;
        bool isFlame = piece.object == flames[0].object || piece.object == flames[1].object;
        piece.renderer->SetHidden(hide_reason::LikeItsBody, body->Hidden() || (isFlame && onlyShadow));
        if (isFlame) continue;
        piece.renderer->options.castShadows = body->options.castShadows;
        piece.renderer->options.lightMask = body->options.lightMask;
    }
}
