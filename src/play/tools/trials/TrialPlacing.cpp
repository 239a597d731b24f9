#include "play/tools/trials/TrialPlacing.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "play/tools/trials/VaelPrototypeStation.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

// How far away a station can be placed, in metres, and by how many degrees a key press or a step of the wheel
// turns it
constexpr float Farthest = 30, TurnStep = 15;
constexpr float LeastUp = 0.92f; // least cosine between the ground's normal and up
constexpr float Slack = 0.97f;   // share of its size for which it needs room, so that neighbours may touch
constexpr Colour Fits{0.25f, 0.8f, 0.7f, 1}, Blocked{0.95f, 0.2f, 0.12f, 1};

} // namespace

VaelWalker& TrialPlacing::Player() const { return *Object().Get<VaelWalker>(); }

void TrialPlacing::Begin(int wanted) {
    Close();
    station = wanted;
    yaw = 0;
    preview = Resources::Load<Template>(VaelPrototypeCatalog::TrialModel(3, station))->Create();
    for (Collider* part : preview->AllInChildren<Collider>()) part->SetEnabled(false);
    if (!hologram) hologram = std::make_shared<Material>("Vael/Hologram");
    for (MeshRenderer* part : preview->AllInChildren<MeshRenderer>()) {
        part->SetMaterial(hologram);
        part->options.castShadows = CastShadows::Off;
    }
    Open();
}

bool TrialPlacing::Lasts() { return preview && Player().IsFirstPersonView() && !Player().Mounted(); }

void TrialPlacing::OnClosed() {
    if (preview) preview->Destroy();
}

void TrialPlacing::ReadKeys() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (VaelInput::Secondary.Pressed() || (keys && keys->Pressed(Key::B))) return Close();
    float turn = VaelInput::Wheel();
    if (keys && keys->Pressed(Key::R)) turn = keys->Held(Key::LeftShift) ? -1 : 1;
    if (turn != 0) yaw += std::copysign(TurnStep, turn);
}

void TrialPlacing::Aim() {
    const VaelWalker& player = Player();
    const SceneObject& eyes = player.viewCamera->Object();
    const WorldGround& ground = player.world->ground;
    RayHit hit;
    bool met = RayCast(eyes.ExactPosition(), eyes.ForwardAxis(), Farthest, hit, {.layers = 1}) &&
               ground.IsTerrainCollider(*hit.collider);
    preview->SetActive(met);
    fits = met;
    if (!met) return;
    place = MoonPlace(DVec3(hit.point), player.Heading());
    place.Turn(yaw);
    preview->SetPose(place.position, place.Rotation());

    Bounds box;
    for (MeshRenderer* part : preview->AllInChildren<MeshRenderer>())
        box.Add(
            part->LocalBounds().Transformed(Inverse(preview->WorldMatrix()) * part->Object().WorldMatrix()));
    DVec3 middle = place.Offset(box.Centre());
    auto isThing = [&](const Collider& other) { return !ground.IsTerrainCollider(other); };
    fits =
        Dot(place.up, hit.normal) > LeastUp &&
        !Overlaps(QueryShape::Box(middle, box.Extents() * Slack, place.Rotation()), {.layers = 1}, isThing);
    hologram->Set("_BaseColor", fits ? Fits : Blocked);
}

void TrialPlacing::Offer(Prompts& prompts) {
    if (!IsOpen() || Topmost() != this || !preview) return;
    Aim();
    std::string name = VaelLoc::LowerFirst(VaelLoc::T(VaelPrototypeStation::SpecOf(station).name));
    if (!prompts.Pressed(VaelInput::Use, VaelLoc::F("Place {0}", name), fits)) return;
    Close();
    Object().Get<VaelPrototypeEquipment>()->Place(station, place);
}
