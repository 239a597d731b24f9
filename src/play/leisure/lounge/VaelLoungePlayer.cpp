#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/walker/VaelWalker.h"

namespace {

constexpr float ViewSeconds = 0.45f; // for the camera to move to the table
constexpr float NearPlane = 0.03f;

} // namespace

void VaelLoungePlayer::OnCreated() { walker = Object().Get<VaelWalker>(); }
void VaelLoungePlayer::OnDisabled() { Leave(); }

void VaelLoungePlayer::Take(VaelLoungeSpot& wanted) {
    if (spot || !walker || !wanted.lounge || !wanted.lounge->Take(wanted)) return;
    const SceneObject& place = wanted.Object();
    // The camera looks over the player's shoulder, and shows what they look at.
    walker->Rest(wanted.BodyPosition(), place.Rotation(), place.RightAxis() * 0.7f - place.ForwardAxis());
    if (!walker->Resting()) return wanted.lounge->Leave(wanted);
    spot = wanted;
    SetSolid(wanted, false);
    if (!wanted.AtTable()) return;
    const SceneObject& eyes = walker->viewCamera->Object();
    from = {eyes.ExactPosition(), eyes.Rotation()};
    since = Time::Unscaled();
    AtTable(wanted);
}

void VaelLoungePlayer::Leave() {
    if (!spot) return;
    if (walker) walker->GetUp();
    GiveBack();
}

void VaelLoungePlayer::GiveBack() {
    if (auto* visual = Object().Get<VaelPlayerVisual>()) visual->hiddenForView = false;
    VaelLoungeSpot* left = spot;
    spot = nullptr;
    if (!left) return;
    SetSolid(*left, true);
    if (left->lounge) left->lounge->Leave(*left);
    if (walker && walker->Doing() == Posture::OnFoot) walker->Face(left->Object().ForwardAxis(), 0);
}

void VaelLoungePlayer::SetSolid(const VaelLoungeSpot& where, bool on) const {
    for (Collider* collider : where.Object().AllInChildren<Collider>()) collider->SetEnabled(on);
}

/// Gives up the place if the player has got up without a call of `Leave`, or has been moved elsewhere.
void VaelLoungePlayer::Update() {
    if (spot && !walker->Resting()) GiveBack();
}

void VaelLoungePlayer::LateUpdate() {
    if (!spot || !spot->eyes || !walker->Resting()) return;
    auto* visual = Object().Get<VaelPlayerVisual>();
    if (visual) visual->hiddenForView = true;
    Camera& camera = *walker->viewCamera;
    float share = Smoothstep(Clamp01(float(Time::Unscaled() - since) / ViewSeconds));
    VaelLoungeSpot::Eyes to = spot->eyes();
    camera.nearPlane = NearPlane;
    camera.Object().SetPose(from.position + (to.position - from.position) * double(share),
                            Slerp(from.rotation, to.rotation, share));
}
