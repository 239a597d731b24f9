#include "play/tools/hand/VaelDustHand.h"
#include "engine/core/Decimal.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"

namespace {

constexpr float ShortestRound = 0.15f; // seconds that a scoop takes at least
constexpr double DepositedSeconds = 1.2;
// Metres by which the text about a delivery appears above the tray, and nearer to the player
constexpr float PopUpRise = 0.45f, PopUpNearer = 0.25f;

SceneObject& Part(SceneObject& parent, const std::shared_ptr<Mesh>& mesh, const char* material, Vec3 position,
                  Vec3 scale, Quat turn = Quat(1, 0, 0, 0)) {
    SceneObject& part = SceneObject::Create("Glove part", &parent);
    part.SetLocalPose(DVec3(position), turn, scale);
    auto& shown = part.Add<MeshRenderer>();
    shown.mesh = mesh;
    shown.SetMaterial(Resources::Load<Material>(material));
    shown.options.castShadows = CastShadows::Off;
    return part;
}

} // namespace

VaelDustHand& VaelDustHand::Of(const VaelWalker& player) { return player.Object().GetOrAdd<VaelDustHand>(); }

bool VaelDustHand::HasStationTarget() const { return offered == Time::Frame(); }

void VaelDustHand::Scoop(Prompts& prompts, const SceneObject& tray, float roundSeconds,
                         FunctionRef<double()> deposit) {
    const VaelWalker& player = prompts.Player();
    auto* inventory = player.Object().Get<VaelDustInventory>();
    if (!inventory || player.handsFilledBy) return;
    offered = Time::Frame();
    bool hasDust = inventory->Kilograms() > 0;
    if (!hasDust && Time::Unscaled() < deliveredUntil) return prompts.Say(VaelLoc::T("Deposited"), true);

    const auto& key = VaelInput::Interact;
    std::string_view title = scooping ? VaelLoc::T("Depositing dust...") : VaelLoc::T("Deposit dust");
    bool sameTray = station.Get() == &tray;
    bool held = prompts.Held(key, title, scooping ? round : 0, hasDust);
    scooping = held || (scooping && sameTray && hasDust && seconds > 0); // even a tap delivers one scoop
    if (!scooping || !sameTray) seconds = 0;
    station = tray;
    if (!scooping) return;

    float whole = std::max(
        ShortestRound, roundSeconds * player.world->upgrades.DepositTimeMultiplier(player.UpgradePlayer()));
    seconds += Time::Delta();
    round = Clamp01(seconds / whole);
    if (round < 1) return;
    seconds = 0;
    Deliver(prompts, deposit);
}

void VaelDustHand::Deliver(Prompts& prompts, FunctionRef<double()> deposit) {
    const VaelWalker& player = prompts.Player();
    auto& inventory = *player.Object().Get<VaelDustInventory>();
    Decimal before = inventory.Money();
    double kilograms = deposit();
    if (kilograms <= 0) return;
    deliveredUntil = Time::Unscaled() + DepositedSeconds;

    Decimal earned = inventory.Money() - before;
    const RayHit* aim = prompts.Target();
    DVec3 at = aim ? DVec3(aim->point) : station->ExactPosition();
    Vec3 up = MoonPlace::UpAt(at),
         nearer = Normalize(ProjectOnPlane(Vec3(player.viewCamera->Object().ExactPosition() - at), up));
    at += DVec3(up * PopUpRise + nearer * PopUpNearer);
    if (earned > 0) {
        bool cents = earned >= Decimal("0.01");
        prompts.Gained(
            at, "+" + (cents ? WorldMoney::FormatMoney(earned) : "$" + NumberText(earned, "0.000")), true);
        if (auto* audio = player.Object().Get<VaelPlayerAudio>())
            audio->PlayEffect(VaelSound::Purchase, 0.8f);
    } else {
        prompts.Delivered(at, kilograms);
    }
}

// The glove

void VaelDustHand::LateUpdate() {
    if (offered != Time::Frame()) {
        scooping = false;
        seconds = 0;
    }
    if (scooping && !glove) {
        const Camera* eyes = Object().Get<VaelWalker>()->viewCamera;
        if (eyes) MakeGlove(eyes->Object());
    }
    if (!glove) return;
    glove->SetActive(scooping);
    if (scooping) PoseGlove(round);
}

void VaelDustHand::OnDisabled() {
    scooping = false;
    if (glove) glove->SetActive(false);
}

/// Moves the glove forwards while its fingers close, and back. `share` is the part of the round that is done.
void VaelDustHand::PoseGlove(float share) const {
    float s = std::sin(Pi * share);
    glove->SetLocalPose({0.21f - 0.1f * s, -0.37f + 0.12f * s, 0.43f + 0.3f * s},
                        Euler({-20 + 45 * s, -18, -15 + 15 * s}));
    for (const auto& finger : fingers) finger->SetLocalRotation(Euler({60 * s, 0, 0}));
}

void VaelDustHand::MakeGlove(SceneObject& eyes) {
    constexpr const char *Glove = "Vael/Materials/Cloth", *Cuff = "Vael/Materials/Orange";
    Quat forward = Euler({90, 0, 0});
    SceneObject& root = SceneObject::Create("Scooping glove", &eyes);
    Part(root, Mesh::Sphere(), Glove, {0, 0, 0}, {0.12f, 0.065f, 0.14f});
    Part(root, Mesh::Cylinder(), Cuff, {0, -0.01f, -0.1f}, {0.105f, 0.035f, 0.105f}, forward);
    Part(root, Mesh::Capsule(), Glove, {0, -0.02f, -0.21f}, {0.095f, 0.1f, 0.095f}, forward);
    Part(root, Mesh::Capsule(), Glove, {-0.069f, 0, 0.014f}, {0.038f, 0.049f, 0.038f}, Euler({80, -35, 0}));
    for (int i = 0; i < 4; i++) {
        SceneObject& pivot = SceneObject::Create("Finger", &root);
        pivot.SetLocalPosition({(double(i) - 1.5) * 0.026, 0, 0.052});
        Part(pivot, Mesh::Capsule(), Glove, {0, 0, 0.04f}, {0.027f, 0.052f, 0.027f}, forward);
        fingers[i] = pivot;
    }
    glove = root;
}
