#include "play/leisure/kitchen/VaelCoffee.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/input/Cursor.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/leisure/kitchen/VaelFloorMugs.h"
#include "play/leisure/kitchen/VaelKitchen.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/Layers.h"
#include "world/VaelWorld.h"
#include "world/leisure/WorldMugs.h"

namespace {

constexpr const char* CoffeePart = "Kitchen | coffee mug coffee";
constexpr float CoffeeDrop = 0.1f; // metres by which the coffee sinks until the mug is empty
constexpr double SipSeconds = 1.2;

// The mug's place: metres to the right of the camera, above it and ahead of it
constexpr Vec3 Rest{0.3f, -0.38f, 0.74f}, AtVisor{0.02f, -0.15f, 0.44f};
constexpr float Tip = 48; // degrees by which the mug is tipped for a sip

Quat TurnInHand() { return AxisTurn(Up, 165) * AxisTurn(Right, -4) * AxisTurn(Forward, 3); }

} // namespace

void VaelCoffee::OnCreated() { walker = Object().Get<VaelWalker>(); }
void VaelCoffee::OnDisabled() { Clear(); }

float VaelCoffee::LevelOf(uint8_t code) { return float(Clamp(int(code) - 1, 0, Sips)) / Sips; }

bool VaelCoffee::HandsFull() const { return walker->handsFilledBy && walker->handsFilledBy != this; }

void VaelCoffee::PlayEffect(VaelSound sound, float gain) const {
    if (auto* sounds = Object().Get<VaelPlayerAudio>()) sounds->PlayEffect(sound, gain);
}

// The mug's model

SceneObject* VaelCoffee::MakeMug(SceneObject& parent, std::string name) {
    auto model = Resources::Load<Template>(VaelKitchen::Mug);
    if (!model) return nullptr;
    SceneObject& mug = model->CreateInactive(&parent);
    mug.SetName(std::move(name));
    mug.SetLayerOfTree(layer::NeverHit);
    for (Collider* collider : mug.AllInChildren<Collider>()) collider->DestroyNow();
    return &mug;
}

void VaelCoffee::SetLevel(const SceneObject& mug, float level) {
    SceneObject* coffee = mug.Find(CoffeePart);
    if (!coffee) return;
    coffee->SetActive(level > 0);
    constexpr float Full = 0.126f; // metres from the mug's foot up to the coffee in a full mug
    coffee->SetLocalPosition({0, double(Full - (1 - std::min(level, 1.0f)) * CoffeeDrop), 0});
}

// What the player does

void VaelCoffee::Hold(int sips) {
    holding = true;
    left = sips;
    sipStarted = -1;
    walker->handsFilledBy = this;
}

void VaelCoffee::Clear() {
    holding = false;
    left = 0;
    sipStarted = -1;
    if (view) view->Destroy();
    view = nullptr;
    if (walker && walker->handsFilledBy == this) walker->handsFilledBy = nullptr;
}

bool VaelCoffee::MakeCoffee(VaelKitchen& kitchen) {
    if (!kitchen.Brew()) return false;
    PlayEffect(VaelSound::UiClick, 0.5f);
    return true;
}

bool VaelCoffee::TakeCoffee(VaelKitchen& kitchen) {
    if (HandsFull() || !kitchen.TakeCoffee()) return false;
    Drop();
    Hold(Sips);
    PlayEffect(VaelSound::ToolSwap, 0.7f);
    return true;
}

bool VaelCoffee::ThrowAway(VaelKitchen& kitchen) {
    if (!holding || !kitchen.Throw()) return false;
    Clear();
    PlayEffect(VaelSound::ToolSwap, 0.5f);
    return true;
}

bool VaelCoffee::PickUp(uint64_t floorMug) {
    if (holding || HandsFull() || !walker->world->mugs.Take(floorMug)) return false;
    Hold(0);
    PlayEffect(VaelSound::ToolSwap, 0.6f);
    return true;
}

bool VaelCoffee::Sip() {
    if (!holding || left == 0 || sipStarted >= 0) return false;
    sipStarted = Time::Now();
    sipTaken = false;
    PlayEffect(VaelSound::UiClick, 0.35f);
    return true;
}

bool VaelCoffee::Drop() {
    if (!holding) return false;
    LetFly();
    Clear();
    return true;
}

/// The mug starts where the player sees it, or in front of them if they don't, but never inside a wall.
void VaelCoffee::LetFly() const {
    // Metres. All of a mug, also its handle, is within `Size` of its `Middle`, however it is turned.
    constexpr Vec3 Middle{-0.016f, 0.072f, 0};
    constexpr float Size = 0.115f, FromWall = 0.02f;
    constexpr float Ahead = 0.35f, Upward = 0.15f, Scatter = 0.1f; // m/s, added to the player's velocity
    auto* mugs = walker->world ? walker->world->Object().Get<VaelFloorMugs>() : nullptr;
    if (!mugs) return;
    const SceneObject& eyes = walker->viewCamera ? walker->viewCamera->Object() : Object();
    Vec3 up = Normalize(Object().Position()), ahead = Normalize(ProjectOnPlane(eyes.ForwardAxis(), up));
    bool seen = view && view->Active();
    DVec3 from = seen ? eyes.ExactPosition() : Object().ExactPosition() + DVec3(up * 0.3f);
    WorldMugs::Flight flight;
    flight.mug.rotation = seen ? view->Rotation() : Look(ahead, up);
    DVec3 middle(flight.mug.rotation * Middle);
    DVec3 place = seen ? view->ExactPosition() : from + DVec3(ahead * 0.45f);
    Vec3 way(place + middle - from);
    RayHit wall;
    if (ShapeCast(QueryShape::Sphere(from, Size), way, Length(way), wall, {.layers = 1}))
        place = from + DVec3(Normalize(way) * std::max(0.0f, wall.distance - FromWall)) - middle;
    flight.mug.position = Vec3(place);
    flight.velocity = walker->OwnVelocity() + walker->CarriedVelocity() + ahead * Ahead + up * Upward +
                      random::InUnitSphere() * Scatter;
    flight.spin = random::OnUnitSphere() * random::Range(2.0f, 5.0f);
    mugs->Drop(flight, Object());
}

// Each frame

void VaelCoffee::Update() {
    if (!holding) return;
    ReadKeys();
    if (sipStarted < 0) return;
    double lasted = Time::Now() - sipStarted;
    if (!sipTaken && lasted >= SipSeconds / 2) {
        sipTaken = true;
        left--;
    }
    if (lasted < SipSeconds) return;
    sipStarted = -1;
    if (left == 0) Drop();
}

/// Reads the keys for sipping and dropping, unless another action that the player can do now uses the same
/// key.
void VaelCoffee::ReadKeys() {
    if (!walker->MayReach() || Time::Scale() <= 0 || sipStarted >= 0 || Screen::PressUsed()) return;
    if (!Application::Focused() || !Cursor::Locked()) return;
    const auto* prompts = Object().Get<Prompts>();
    auto pressed = [&](const VaelInput::Binding& key) { return key.Pressed() && prompts->Free(key); };
    if (left > 0 && (pressed(VaelInput::Use) || pressed(VaelInput::Interact)))
        Sip();
    else if (pressed(VaelInput::Capsule))
        Drop();
}

float VaelCoffee::Raised() const {
    constexpr float Way = 0.35f; // lifting the mug takes this share of a sip's time, and so does lowering it
    if (sipStarted < 0) return 0;
    float share = Clamp01(float((Time::Now() - sipStarted) / SipSeconds));
    return Smoothstep(std::min(share, 1 - share) / Way);
}

void VaelCoffee::LateUpdate() {
    if (!holding || !walker->viewCamera) return;
    if (!view) {
        view = MakeMug(walker->viewCamera->Object(), "Coffee mug - first person");
        if (!view) return;
        for (MeshRenderer* part : view->AllInChildren<MeshRenderer>())
            part->options.castShadows = CastShadows::Off;
    }
    view->SetActive(walker->MayReach());
    SetLevel(*view, float(left) / Sips);
    float raised = Raised();
    view->SetLocalPose(DVec3(Lerp(Rest, AtVisor, raised)), AxisTurn(Right, -Tip * raised) * TurnInHand());
}
