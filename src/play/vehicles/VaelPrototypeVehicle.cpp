#include "play/vehicles/VaelPrototypeVehicle.h"
#include "engine/core/Time.h"
#include "engine/input/Cursor.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/hand/VaelBrushDust.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "play/vehicles/VaelPrototypeCargo.h"
#include "play/vehicles/VaelRunOver.h"
#include "play/vehicles/VaelVehicleRunOver.h"
#include "play/vehicles/VehicleInteraction.h"
#include "play/vehicles/tricks/VaelVehicleTricks.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "play/vehicles/view/VaelVehicleAudio.h"
#include "play/vehicles/view/VaelVehicleLights.h"
#include "services/crew/VaelCrew.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"
#include "world/tools/WorldStorages.h"

using Work = VaelPrototypeCatalog::Work;

namespace {

// Kilograms. A vehicle's mass is `EmptyMass`, plus `MassPerCapsule` for each capsule that fits on its rack.
constexpr float EmptyMass = 250, MassPerCapsule = 50;
// The greatest speed (m/s) at which physics pushes a vehicle out of things that it overlaps, and its greatest
// spin (rad/s)
constexpr float PartingSpeed = 1.5f, LargestSpin = 12;
constexpr float LinearDamping = 0.02f, SpinDamping = 0.05f;
constexpr PhysicsMaterial Skin{.dynamicFriction = 0.35f,
                               .staticFriction = 0.4f,
                               .frictionCombine = Combine::Minimum,
                               .bounceCombine = Combine::Minimum};
constexpr PhysicsMaterial Slippery{.dynamicFriction = 0,
                                   .staticFriction = 0,
                                   .frictionCombine = Combine::Minimum,
                                   .bounceCombine = Combine::Minimum};
constexpr int WorkPuffs = 8;

// A parked vehicle is held still until a player, or another observer of the ground, has been within so many
// metres for so many seconds. Only then is a boulder under it surely solid: boulders are solid within 75 m of
// observers.
constexpr float SomebodyNear = 60, NearSeconds = 0.5f;

constexpr float Backwards = -0.2f; // if the throttle is lower, boost and cruise control end
constexpr float LeastCruise = 0.15f, CruiseRaise = 0.05f, CruiseFrom = 0.5f;
constexpr float PushPull = 4.8f; // m/s² by which the push sweeper gains speed, before upgrades
// The push fades to nothing while the pushed vehicle's nose rises from the first angle to the second (their
// sines). Otherwise a player could push it up a wall until it turns over.
constexpr float NoseUp = 0.1f, LetsNoseDown = 0.25f;
constexpr float FlipHold = 0.35f;
// Seconds between two hints on how to flip the vehicle, and between two notices that its hopper is full
constexpr double FlipHintGap = 4, FullNoticeGap = 4;
constexpr double FullBelow = 0.001; // kg; a hopper with no more free space than this counts as full

// In metres. Where there is room, the player gets out `ExitBeyond` from the vehicle's side, and at least
// `LeastExit` from its middle. They can get in from up to `EnterBeyond` farther away, or up to `LeastEnter`
// from its middle if that is more.
constexpr float ExitBeyond = 1.2f, LeastExit = 2.8f, EnterBeyond = 3, LeastEnter = 9;
// m/s; a slower vehicle knocks capsules aside only while its throttle is in use
constexpr float KnocksFrom = 0.3f;
// m/s with which a player jumps out: upwards, and away from the vehicle
constexpr float JumpUp = 2.4f, JumpAway = 2;

// How fast the work arm swings, as a share of its whole swing per second, and that swing in degrees
constexpr float ArmRate = 0.65f, ArmDegrees = 48;
// In metres: how far to each side of the vehicle its scan shows dust. `FarScanRange` is for the long-range
// scout.
constexpr float ScanRange = 25, FarScanRange = 40;
constexpr int LongRangeScout = 3;

std::vector<Ref<VaelPrototypeVehicle>>& Live() {
    static std::vector<Ref<VaelPrototypeVehicle>> all;
    return all;
}

std::string NameOf(const VaelPrototypeCatalog::Item& spec) { return VaelLoc::Lower(VaelLoc::T(spec.name)); }

} // namespace

// Setting up

std::span<const Ref<VaelPrototypeVehicle>> VaelPrototypeVehicle::All() { return Live(); }

void VaelPrototypeVehicle::OnCreated() {
    std::erase_if(Live(), [](auto& vehicle) { return !vehicle; });
    Live().emplace_back(this);
}
void VaelPrototypeVehicle::OnDisabled() { PrepareRemoval(); }
void VaelPrototypeVehicle::OnDestroyed() {
    std::erase_if(Live(), [&](auto& vehicle) { return !vehicle || vehicle == this; });
}

VaelAuthoredVehicleView* VaelPrototypeVehicle::View() const {
    return Object().Get<VaelAuthoredVehicleView>();
}
PlayerId VaelPrototypeVehicle::Player() const { return VaelCrew::LocalPlayerId(); }

void VaelPrototypeVehicle::Initialize(VaelWorld& of, int kind, StorageId id) {
    world = of;
    row = kind;
    storage = id;
    world->storages.Register(storage, Spec().storageKg);
    View()->ComeAlive(of, row);
    SetUpBody();
    if (Sweeps()) Object().GetOrAdd<VaelBrushDust>().puffsPerContact = WorkPuffs;
    Object().GetOrAdd<VehicleInteraction>();
    Object().GetOrAdd<VaelVehicleRunOver>();
    Object().GetOrAdd<VaelVehicleTricks>();
    lights = Object().Get<VaelVehicleLights>();
    arm = Object().FindDeep("Work arm");
    Object().GetOrAdd<VaelPrototypeCargo>().SetUp(of, storage, Spec().capacity);
    ready = true;
}

void VaelPrototypeVehicle::SetUpBody() {
    body = Object().GetOrAdd<Body>();
    body->SetMass(float(Spec().capacity) * MassPerCapsule + EmptyMass);
    body->SetPartingSpeed(PartingSpeed);
    body->SetLargestSpin(LargestSpin);
    body->SetDamping(LinearDamping, SpinDamping);
    body->SetContinuous(true);
    for (Collider* part : Object().AllInChildren<Collider>()) part->SetMaterial(Skin);
    springs.SetUp(*body, *View());
    springs.Release(MoonPlace::UpAt(Object().ExactPosition()));
    body->Touched.Add(this, &VaelPrototypeVehicle::Touched);
}

void VaelPrototypeVehicle::PrepareRemoval() {
    if (!ready) return;
    if (driven) Exit();
    autopilot.Stop();
    Steer({});
    if (auto* cargo = Object().Get<VaelPrototypeCargo>()) cargo->Release(Player());
    ready = false;
}

void VaelPrototypeVehicle::PutAt(DVec3 position, Quat rotation) {
    Vec3 up = MoonPlace::UpAt(position);
    // A vehicle below the ground would fall until `RescueFromBelow` finds it, so it is raised to the ground.
    if (world && world->ground.Ready())
        position = DVec3(up) * std::max(Length(position), double(world->ground.MeshGround(up)));
    Object().SetPose(position, rotation);
    if (!body) return;
    body->SetVelocity(Vec3(0));
    body->SetSpin(Vec3(0));
    springs.Release(up);
    drive.Release();
}

// State

Vec3 VaelPrototypeVehicle::Velocity() const { return body ? body->Velocity() : Vec3(0); }
float VaelPrototypeVehicle::ForwardSpeed() const { return Dot(Velocity(), Object().ForwardAxis()); }
bool VaelPrototypeVehicle::Boosting() const { return controls.boost && controls.throttle > 0 && Grounded(); }
bool VaelPrototypeVehicle::Upright() const { return body && VehicleDrive::Upright(*body, springs); }
bool VaelPrototypeVehicle::LightsOn() const { return lights && lights->On(); }

double VaelPrototypeVehicle::DustKilograms() const { return world ? world->storages.Kilograms(storage) : 0; }
double VaelPrototypeVehicle::DustCapacityKg() const { return world ? world->storages.Capacity(storage) : 0; }
bool VaelPrototypeVehicle::DustFull() const { return DustCapacityKg() - DustKilograms() <= FullBelow; }
float VaelPrototypeVehicle::CleaningWidth() const {
    return View()->cleaningWidth * VaelVehicleUpgrades::SuctionWidth[size_t(suction)];
}

VehicleDrive::Figures VaelPrototypeVehicle::Figures() const {
    VehicleDrive::Figures figures{.speed = TopSpeed(),
                                  .baseSpeed = Spec().speed,
                                  .boost = factors.boost,
                                  .workPace =
                                      Cleaning() ? VaelVehicleUpgrades::SuctionSpeed[size_t(suction)] : 1,
                                  .turn = Spec().turn,
                                  .heft = Spec().heft};
    if (row == VaelPrototypeCatalog::PushSweeper) {
        float nose = Dot(Object().ForwardAxis(), springs.Normal());
        figures.pull = figures.boostedPull =
            PushPull * Clamp01((LetsNoseDown - nose) / (LetsNoseDown - NoseUp));
    }
    return figures;
}

// Driving

void VaelPrototypeVehicle::Steer(std::optional<VehicleControls> by) {
    // The ground is only solid near observers, so a vehicle steered by code must be one. A player who drives
    // is one already.
    if (world && bool(by) != bool(steered))
        by ? world->ground.AddObserver(Object()) : world->ground.RemoveObserver(Object());
    steered = by;
    if (by && body) body->Wake();
}

/// Holds the vehicle still, and returns true, while the ground below it isn't solid yet. A parked vehicle
/// also waits until an observer of the ground, such as a player, has been near for a moment: it may lean on a
/// boulder, and boulders are only solid near observers.
bool VaelPrototypeVehicle::WaitsForGround() {
    bool parked = !driven && !steered;
    if (parked) {
        bool near = world->ground.SomebodyWithin(SomebodyNear, Object().Position());
        nearFor = near ? nearFor + Time::PhysicsDelta() : 0;
    }
    bool left = parked && nearFor < NearSeconds && !springs.InAir(); // a flying vehicle comes down first
    bool wait = left || !world->ground.IsSolid(MoonPlace::UpAt(body->ExactPosition()));
    if (wait == waiting) return wait;
    waiting = wait;
    body->SetKinematic(wait);
    if (!wait) {
        body->SetVelocity(Vec3(0));
        body->SetSpin(Vec3(0));
    }
    return wait;
}

/// Puts the vehicle back onto the ground if even one wheel was pressed through it, since it could never get
/// out by itself.
void VaelPrototypeVehicle::RescueFromBelow() {
    constexpr float Depth = 0.1f;  // metres by which a wheel's middle may be below the ground
    constexpr float Above = 1.5f;  // metres above the ground, if there is no free place to stand
    constexpr double Every = 0.25; // seconds between two checks
    if (Time::Now() < nextDepthCheck) return;
    nextDepthCheck = Time::Now() + Every;
    bool below = false;
    for (int i = 0; i < int(View()->wheels.size()); i++) {
        Vec3 wheel = Object().PointToWorld(View()->WheelRest(i)), normal;
        below |= Length(wheel) < Length(world->ground.Bedrock(wheel, normal)) - Depth;
    }
    if (!below) return;
    if (auto stand = VehicleStand::Find(*body, body->ExactPosition(), Object().ForwardAxis()))
        return PutAt(stand->position, stand->rotation);
    Vec3 normal, ground = world->ground.Bedrock(Vec3(body->ExactPosition()), normal);
    PutAt(DVec3(ground + MoonPlace::UpAt(DVec3(ground)) * Above), Object().Rotation());
}

/// Takes the friction from the body while the wheels pull. It then slips along walls, and out from under a
/// deck against which the springs press its roof.
void VaelPrototypeVehicle::SlipAlong() {
    bool now = springs.Touching() && !controls.brake && controls.throttle != 0;
    if (std::exchange(slips, now) == now) return;
    for (Collider* part : Object().AllInChildren<Collider>()) part->SetMaterial(now ? Slippery : Skin);
}

void VaelPrototypeVehicle::PhysicsStep() {
    if (!ready || !world) return;
    Vec3 up = MoonPlace::UpAt(body->ExactPosition());
    if (flip.Running()) {
        if (flip.Step(*body)) {
            springs.Release(up);
            springs.Touch();
            VehicleStand::LetOut(*world, *body);
        }
        return;
    }
    if (WaitsForGround()) return;
    RescueFromBelow();
    ReadPedals();
    SlipAlong();
    if (!driven && !steered && body->Asleep()) return flip.Watch(*body, springs);
    // Gravity comes before the tyres, which then hold the vehicle on a slope.
    float gravity = world->settings.gravity;
    lastVelocity = body->Velocity();
    body->AddVelocity(-up * (gravity * Time::PhysicsDelta()));
    springs.Step(*body, up, gravity);
    flip.Watch(*body, springs);
    drive.Step(*body, springs, controls, Figures());
}

void VaelPrototypeVehicle::Update() {
    if (!ready || !world) return;
    if (driven && (!driver || driver->Driven() != this)) LeaveWheel(); // the player got out without `Exit`
    if (driven)
        ReadDriver();
    else
        controls = {.brake = true};
    FollowAutopilot();
    if (steered) controls = *steered;
    if (Overturned()) workOn = false;
    MoveArm(controls.work);
    KnockCapsulesAside();

    bool working = controls.work && Sweeps() && (driven || steered) && !controls.brake;
    sweep.Step(*this, working);
    if (working && DustFull() && Time::Now() >= nextFullNotice) {
        nextFullNotice = Time::Now() + FullNoticeGap;
        Tell(VaelLoc::T("Vehicle storage full. Park on a garage's collector pad to unload."));
    }
    ShowMotion();
}

void VaelPrototypeVehicle::Touched(const Touch& touch) {
    springs.Touch();
    if (touch.phase == Touch::Phase::End || touch.other.AttachedBody()) return;
    if (Speed() < KnocksFrom && controls.throttle == 0) return;
    if (auto* capsule = touch.other.Object().InParents<VaelDustCanisterView>()) hit.push_back(capsule->id);
}

void VaelPrototypeVehicle::KnockCapsulesAside() {
    for (CapsuleId id : hit) VaelPrototypeCargo::KnockAside(*world, Player(), id, lastVelocity);
    hit.clear();
}

/// Also called in physics steps, which come first in a frame, so that a key works in the frame in which it is
/// pressed.
void VaelPrototypeVehicle::ReadPedals() {
    if (!driven || steered || !driver || !driver->MayMove() || Time::Scale() <= 0) return;
    if (!cruise) controls.throttle = VaelInput::Throttle();
    controls.steer = controls.airTurn = VaelInput::Steer();
    controls.airPitch = VaelInput::AirPitch();
}

void VaelPrototypeVehicle::ReadDriver() {
    bool may = driver->MayMove() && Time::Scale() > 0;
    controls = {.brake = !may};
    if (may) {
        controls.throttle = VaelInput::Throttle(cruise.has_value());
        ReadPedals();
        ReadSwitches();
    }
    if (!driven) return;
    if (may) HoldSpeed();
    if (controls.throttle < Backwards) boostOn = false;
    controls.boost = may && boostOn;
    controls.work = may && (Spec().work == Work::Clean ? workOn : VaelInput::Work.Held());
}

void VaelPrototypeVehicle::ReadSwitches() {
    if (VaelInput::Drive.Pressed()) return Exit();
    if (Overturned() && !Flipping()) return ReadFlipKeys();
    if (VaelInput::Boost.Pressed()) boostOn = !boostOn;
    if (VaelInput::Lights.Pressed()) lights->Set(!lights->On());
    if (int step = VaelInput::SuctionStep()) ChangeSuction(step);
    if (VaelInput::Cargo.Pressed()) MoveCargo();
    if (VaelInput::Work.Pressed()) SwitchWork();
}

bool VaelPrototypeVehicle::Sweeps() const { return VaelVehicleUpgrades::Sweeper(row); }

void VaelPrototypeVehicle::SwitchWork() {
    auto trials = [&]() -> auto& { return driver->Object().GetOrAdd<VaelPrototypeEquipment>(); };
    switch (Spec().work) {
    case Work::Clean:
        workOn = !workOn;
        break;
    case Work::Scan:
        trials().Scan(Object().ExactPosition(), row == LongRangeScout ? FarScanRange : ScanRange);
        break;
    case Work::Service:
        trials().ServiceTools();
        break;
    case Work::Power:
        trials().Recharge(100);
        break;
    case Work::Auto:
        if (autopilot.On()) {
            autopilot.Stop();
            Steer({});
            return Tell(VaelLoc::T("Autopilot stopped."));
        }
        autopilot.Start(Object().ExactPosition());
        return Tell(VaelLoc::F("Autopilot cleaning enabled; {0} to dismount.", VaelInput::Drive.InWords()));
    default:
        break;
    }
}

/// The autopilot carries on when the driver gets out, and ends when the vehicle has turned over.
void VaelPrototypeVehicle::FollowAutopilot() {
    if (!autopilot.On()) return;
    if (Overturned()) {
        autopilot.Stop();
        Steer({});
        return;
    }
    Steer(autopilot.Steer(*this));
}

void VaelPrototypeVehicle::MoveArm(bool up) {
    if (!arm) return;
    armUp = MoveTowards(armUp, up ? 1 : 0, ArmRate * Time::Delta());
    arm->SetLocalRotation(AxisTurn(Right, -ArmDegrees * armUp));
    if (SceneObject* place = arm->Find("Cargo place")) // so that capsules stay level
        place->SetLocalRotation(AxisTurn(Right, ArmDegrees * armUp));
}

bool VaelPrototypeVehicle::SuctionAdjustable() const {
    return factors.suction >= 1 && VaelVehicleUpgrades::Sweeper(row);
}

void VaelPrototypeVehicle::ChangeSuction(int step) {
    using Upgrades = VaelVehicleUpgrades;
    int wanted = Clamp(suction + step, Upgrades::SuctionBottom(factors.suction),
                       Upgrades::SuctionTop(factors.suction));
    if (!SuctionAdjustable() || wanted == suction) return;
    suction = wanted;
    Tell(Upgrades::SuctionName(suction));
}

void VaelPrototypeVehicle::MoveCargo() {
    auto& cargo = *Object().Get<VaelPrototypeCargo>();
    bool had = cargo.Count() > 0;
    Answer moved = cargo.Toggle(Player());
    if (had && moved) Object().Get<VaelVehicleAudio>()->PlayUnload();
    Tell(moved.Text());
}

void VaelPrototypeVehicle::ReadFlipKeys() {
    if (Time::Now() >= nextFlipHint) {
        nextFlipHint = Time::Now() + FlipHintGap;
        Tell(VaelLoc::F("Turned over. Hold {0} to flip it back onto its wheels, or {1} to jump out.",
                        VaelInput::Flip.InWords(), VaelInput::Jump.InWords()));
    }
    if (VaelInput::Jump.Pressed()) {
        Vec3 up = MoonPlace::UpAt(Object().ExactPosition());
        return GetOut(up * JumpUp);
    }
    flipHeld = VaelInput::Flip.Held() ? flipHeld + Time::Delta() : 0;
    if (flipHeld < FlipHold) return;
    flipHeld = 0;
    FlipUpright();
}

/// Cruise control holds the throttle for the player. Accelerating raises it to the new speed, braking ends
/// it.
void VaelPrototypeVehicle::HoldSpeed() {
    float top = TopSpeed() * (boostOn ? factors.boost : 1) * Figures().workPace;
    auto now = [&] { return Clamp(ForwardSpeed() / std::max(top, 0.1f), LeastCruise, 1.0f); };
    if (factors.cruise && VaelInput::Cruise.Pressed()) {
        cruise = cruise ? std::nullopt : std::optional(ForwardSpeed() > CruiseFrom ? now() : 1);
        raisingCruise = false;
    }
    if (!cruise) return;
    if (controls.throttle < Backwards) return cruise.reset();
    if (controls.throttle > *cruise + CruiseRaise) {
        raisingCruise = true;
        return;
    }
    if (raisingCruise) {
        cruise = now();
        raisingCruise = false;
    }
    controls.throttle = std::max(controls.throttle, *cruise);
}

void VaelPrototypeVehicle::ShowMotion() {
    lights->SetFloodlights(factors.lights);
    VehicleMotion& motion = View()->motion;
    motion.velocity = Velocity();
    motion.speed = ForwardSpeed();
    motion.steering = drive.Steering();
    motion.turnRate = drive.TurnRate();
    motion.throttle = controls.throttle;
    motion.slip = drive.Drifting() ? drive.Slip() : 0;
    motion.driven = driven || steered;
    motion.grounded = Grounded();
    motion.inAir = InAir();
    motion.boosting = Boosting();
    motion.cleaning = Cleaning();
    motion.fill = float(DustKilograms() / std::max(FullBelow, DustCapacityKg()));
    motion.collecting = sweep.Collecting();
    for (int i = 0; i < VehicleMotion::MostWheels; i++) motion.travel[size_t(i)] = springs.Travel(i);
}

// Getting in and out

Answer VaelPrototypeVehicle::Enter(VaelWalker& player) {
    if (!ready || driven || player.Mounted() || player.UIBlocked()) return Answer::No();
    float reach = std::max(std::max(springs.HalfWidth() + ExitBeyond, LeastExit) + EnterBeyond, LeastEnter);
    if (Distance(player.Object().ExactPosition(), Object().ExactPosition()) > double(reach))
        return Answer::No();
    if (VaelDustCanisterInteraction::Carries(player))
        return Answer::No(VaelLoc::T("Place the carried capsule before driving."));
    if (VaelRunOver::IsFlat(player.Object())) return Answer::No();
    if (Overturned() || Flipping())
        return Answer::No(VaelLoc::F("It's turned over: hold {0} to flip it back onto its wheels first.",
                                     VaelInput::Flip.InWords()));
    if (autopilot.On()) {
        autopilot.Stop();
        Steer({});
    }
    driven = true;
    driver = player;
    player.MountVehicle(*View()->driverAnchor);
    body->Wake();
    Cursor::Set({CursorLock::Locked, false});
    return Answer::Yes(); // no message, since the dashboard shows the keys
}

void VaelPrototypeVehicle::LeaveWheel() {
    driven = boostOn = workOn = false;
    cruise.reset();
    controls = {.brake = true};
    flipHeld = 0;
}

void VaelPrototypeVehicle::Exit() { GetOut(Vec3(0)); }

void VaelPrototypeVehicle::GetOut(Vec3 push) {
    if (!driven) return;
    bool jumps = push != Vec3(0);
    DVec3 spot = ExitSpot();
    Vec3 away = Normalize(ProjectOnPlane(Vec3(spot - Object().ExactPosition()), MoonPlace::UpAt(spot)));
    Tell(VaelLoc::F(jumps ? "Jumped out of the {0}" : VaelLoc::N("Exited {0}"), NameOf(Spec())));
    LeaveWheel();
    if (driver && driver->Driven() == this)
        driver->LeaveVehicle(spot, jumps ? push + away * JumpAway : Vec3(0));
    driver = nullptr;
}

DVec3 VaelPrototypeVehicle::ExitSpot() const {
    if (!world || !world->ground.Ready()) return Object().ExactPosition();
    return VehicleStand::Beside(*world, Object(), std::max(springs.HalfWidth() + ExitBeyond, LeastExit),
                                Object().RightAxis());
}

void VaelPrototypeVehicle::Tell(std::string_view text) const {
    auto* prompts = driven && driver ? driver->Object().Get<Prompts>() : nullptr;
    if (prompts) prompts->Notice(text, 4);
}

// Turned over

void VaelPrototypeVehicle::FlipUpright() {
    if (!ready || !Overturned() || Flipping() || !flip.Start(*body)) return;
    drive.Release();
    Object().Get<VaelVehicleAudio>()->PlayUnload();
}

DVec3 VaelPrototypeVehicle::CameraPivot() const {
    if (!body) return Object().ExactPosition();
    Vec3 balance = Inverse(body->Rotation()) * Vec3(DVec3(body->CentreOfMass()) - body->ExactPosition());
    if (Flipping()) return flip.OnTheWay(balance);
    return Object().ExactPosition() + DVec3(Object().DirectionToWorld(balance));
}
