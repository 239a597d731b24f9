#include "play/capsules/flight/VaelDustCanisterFlight.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "play/capsules/flight/CapsuleFlight.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "services/audio/VaelOneShot.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/ground/WorldGround.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>

namespace {

constexpr PhysicsMaterial Shell{.dynamicFriction = 0.8f,
                                .staticFriction = 0.95f,
                                .bounce = 0.16f,
                                .frictionCombine = Combine::Maximum,
                                .bounceCombine = Combine::Minimum};
constexpr float ReinforcedBounce = 0.02f;
constexpr float EmptyMass = 1, HeaviestMass = 100; // kilograms
constexpr float LeastGravity = 0.1f;               // m/s²
// Damping of a capsule's speed and spin, per second, while it touches something.
constexpr float SlideFade = 0.65f, RollFade = 1.6f;
// `TiresAfter` seconds after the throw, the damping begins to grow: each second adds `Tiring` times its first
// value. On steep slopes, capsules would otherwise slide until `LongestFlight`, and then stop dead.
constexpr float TiresAfter = 18, Tiring = 3;
constexpr float FastestSpin = 20; // radians per second
// A capsule that touches something and is slower than this, in metres per second, is braked by `CreepBrake`.
constexpr float CreepSpeed = 0.5f;
// Radians per second of spin that such a capsule loses per second, so that it stops on slopes.
constexpr float CreepBrake = 1.5f;

// In metres and radians per second. A capsule that touches something and is slower than both counts as
// resting.
constexpr float StillSpeed = 0.158f, StillSpin = 0.4f;
// For the first `SteadyWithin` seconds, nothing comes to rest on what is faster than `Unmoved`, in metres per
// second. Later it does, as a heap under a player's feet never lies quite still.
constexpr float SteadyWithin = 4, Unmoved = 0.04f;
constexpr float SettleSeconds = 0.6f, LongestFlight = 30, LongestFrame = 0.05f;
constexpr float DeepestDip = 0.5f; // a capsule this many metres below the ground is lifted out

// Metres per second at which a thud is first heard, and at which it is loudest.
constexpr float SoftThud = 0.8f, LoudThud = 8;
constexpr float ThudHeard = 30, ThudPitch = 1.5f;

constexpr double TellSeconds = 0.05;
constexpr float TellTurn = 0.5f; // m/s; a larger change of velocity, as in a bounce, is sent at once

} // namespace

bool VaelDustCanisterFlight::Throw(VaelWorld& world, PlayerId player, CapsuleId id, DVec3 position,
                                   Quat rotation, Vec3 velocity, Vec3 spin) {
    const VaelDroppedCanister* capsule = world.capsules.Find(id);
    VaelDustCanisterView* view =
        capsule ? VaelCanisterStreaming::NewView(world, id, "Thrown capsule") : nullptr;
    if (!view) return false;
    view->Show(*capsule, position, rotation);
    if (view->Object().Add<VaelDustCanisterFlight>().Launch(world, player, id, velocity, spin)) return true;
    view->Object().Destroy();
    return false;
}

bool VaelDustCanisterFlight::Launch(VaelWorld& launchWorld, PlayerId player, CapsuleId capsule, Vec3 velocity,
                                    Vec3 spin) {
    const VaelDroppedCanister* record = launchWorld.capsules.Find(capsule);
    if (!record) return false;
    float mass = Clamp(float(record->kilograms) + EmptyMass, EmptyMass, HeaviestMass);
    if (!launchWorld.capsules.BeginCapsuleFlight(player, capsule)) return false;
    world = launchWorld;
    thrower = player;
    id = capsule;
    view = Object().Get<VaelDustCanisterView>();

    PhysicsMaterial shell = Shell;
    if (launchWorld.inventories.Reinforced(capsule)) shell.bounce = ReinforcedBounce;
    for (Collider* collider : Object().AllInChildren<Collider>()) collider->SetMaterial(shell);
    body = Object().Add<Body>();
    body->SetMass(mass);
    body->SetContinuous(true);
    body->SetLargestSpin(FastestSpin);
    body->SetVelocity(velocity);
    body->SetSpin(spin);
    body->Touched.Add(this, &VaelDustCanisterFlight::Feel);
    return true;
}

void VaelDustCanisterFlight::PhysicsStep() {
    if (!body || !world || body->Asleep()) return; // a sleeping body reports no touches
    bool touchedBefore = std::exchange(touching, std::exchange(touched, false));
    unsteady = std::exchange(pushed, false);
    if (touching && !touchedBefore) Thud(fallSpeed);
    fallSpeed = Length(body->Velocity());
    float damping = touching ? 1 + Tiring * std::max(0.0f, elapsed - TiresAfter) : 0;
    body->SetDamping(SlideFade * damping, RollFade * damping);
    if (touching && fallSpeed < CreepSpeed)
        body->SetSpin(MoveTowards(body->Spin(), Vec3(0), CreepBrake * Time::PhysicsDelta()));
    body->AddAcceleration(-Normalize(body->CentreOfMass()) * std::max(world->settings.gravity, LeastGravity));
}

void VaelDustCanisterFlight::Update() {
    if (!body) return;
    const VaelDroppedCanister* capsule = world ? world->capsules.Find(id) : nullptr;
    bool flies =
        capsule && world->capsules.IsCapsuleFlying(id) && world->capsules.CapsuleCarrier(id) == thrower;
    if (!flies) return Object().Destroy(); // caught, emptied or gone
    if (Time::Scale() <= 0) return;

    if (view) view->ShowContents(*capsule);
    if (LiftOut()) return Object().Destroy();
    TellCrew();

    float seconds = std::min(Time::Delta(), LongestFrame);
    elapsed += seconds;
    resting = Rests() ? resting + seconds : 0;
    // After so long, one that still rolls to and fro, such as under a player's feet, stays where it is.
    bool late = elapsed > LongestFlight;
    if ((resting > SettleSeconds || (late && touching)) &&
        world->capsules.SettleCarriedCapsule(thrower, id, body->Position(), Normalize(body->Rotation())))
        return Object().Destroy();
    if (late) Object().Destroy();
}

void VaelDustCanisterFlight::Thud(float speed) const {
    auto library = VaelOneShot::Library();
    if (speed < SoftThud || !library) return;
    VaelOneShot::Play(library->land, body->Position(), 0.2f + 0.5f * Clamp01(speed / LoudThud),
                      ThudPitch * random::Range(0.9f, 1.1f), ThudHeard);
}

void VaelDustCanisterFlight::Feel(const Touch& touch) {
    if (touch.phase == Touch::Phase::End) return;
    touched = true;
    const Body* other = touch.other.AttachedBody();
    pushed |= other && !other->Asleep() && Length(other->Velocity()) > Unmoved;
}

/// Whether it lies still, and not on something that may roll away.
bool VaelDustCanisterFlight::Rests() const {
    bool still = Length(body->Velocity()) < StillSpeed && Length(body->Spin()) < StillSpin;
    return touching && (body->Asleep() || (still && (!unsteady || elapsed > SteadyWithin)));
}

/// Sets a capsule down on the ground that has fallen through it, since it isn't solid far from players.
/// Returns whether it did.
bool VaelDustCanisterFlight::LiftOut() {
    if (!world->ground.Ready()) return false;
    Vec3 up = Normalize(body->Position());
    float ground = world->ground.MeshGround(up);
    if (Length(body->Position()) > ground - DeepestDip) return false;
    return bool(world->capsules.PlaceCarriedCapsule(thrower, id, up * ground, up));
}

void VaelDustCanisterFlight::TellCrew() {
    double now = Time::Real();
    Vec3 velocity = body->Velocity();
    if (toldAt >= 0 && now < toldAt + TellSeconds && Distance(velocity, toldVelocity) <= TellTurn) return;
    toldAt = now;
    toldVelocity = velocity;
    auto told = [](Vec3 way) { // a capsule that was hit may be too fast for a message
        return way * std::min(1.0f, 0.999f * CapsuleFlight::Fastest / std::max(Length(way), 1.0f));
    };
    // The place that is shown now. The body's own is that of the last physics step.
    world->crew.Send(CapsuleFlight{.id = id,
                                   .sent = now,
                                   .position = Object().Position(),
                                   .velocity = told(velocity),
                                   .spin = told(body->Spin()),
                                   .rotation = Object().Rotation()});
}

void VaelDustCanisterFlight::OnDisabled() {
    // It never came to rest, so it goes back to where it was taken.
    if (world && world->capsules.IsCapsuleFlying(id)) world->capsules.ReleaseCarriedCapsule(thrower, id);
}
