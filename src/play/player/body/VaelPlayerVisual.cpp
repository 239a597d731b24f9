#include "play/player/body/VaelPlayerVisual.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/dust/VaelDustPrints.h"
#include "play/leisure/hockey/VaelAirHockey.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/player/body/VaelSuitGearView.h"
#include "play/player/walker/Ride.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/hand/VaelBrush.h"
#include "play/tools/pose/PoseMaths.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/numbers/HideReasons.h"
#include "rules/numbers/LightBits.h"
#include "rules/vehicles/VaelVehicleSeats.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldGround.h"

// Metres, unless stated otherwise
namespace {
constexpr float BootSink = 0.015f;   // how deep boots stand in the visible dust
constexpr float GroundReach = 0.25f; // soles farther than this from the bare ground don't stand on it
constexpr float LowestDeck = 0.04f;  // soles higher above the bare ground may stand on a deck or boulder
// How far the model is moved up or down at most to stand in the dust, and how quickly, as a rate per second
constexpr float MostLift = 0.2f, LiftRate = 12;
constexpr float DustBite = 0.6f; // where tools touch the dust, as a share of its height over the bare ground
constexpr float PushRate = 6;    // how fast the body takes its pose at a vehicle, chair or table, per second
// At an air-hockey table: how far the hand is above the mallet, how far the astronaut steps to the side at
// most, and how quickly, as a rate per second.
constexpr float OnMallet = 0.05f, FarthestStep = 0.6f, StepRate = 6;
// A boot comes down below the first height, and counts as raised again above the second.
constexpr float FootDown = 0.03f, FootUp = 0.065f;
constexpr VaelPushPose::Seat VehicleSeat{VaelVehicleSeats::Hip, VaelVehicleSeats::Ankle,
                                         VaelVehicleSeats::Hand};
constexpr VaelPushPose::Seat Armchair{
    {0, -0.23f, 0.03f}, {0.17f, -0.84f, 0.47f}, {0.2f, -0.14f, 0.3f}, 0.25f};
} // namespace

// Start and end

bool VaelPlayerVisual::SetUp() {
    if (!animator || !motions.idle || !motions.walk || !motions.jump) return false;
    SceneObject& model = animator->Object();
    if (!modelRest) modelRest = model.LocalPosition();
    Object().GetOrAdd<VaelSuitGearView>();
    renderers.clear();
    for (Renderer* renderer : model.AllInChildren<Renderer>()) renderers.push_back(renderer);

    blend.emplace(*animator, motions);
    hold.emplace(model, [this](DVec3 near) { return WorkSurface(near); });
    hold->Calibrate();
    push.emplace(model);
    feet[0] = {VaelGloveArm::Bone(model, BoneRole::LeftFoot), VaelGloveArm::Bone(model, BoneRole::LeftToes)};
    feet[1] = {VaelGloveArm::Bone(model, BoneRole::RightFoot),
               VaelGloveArm::Bone(model, BoneRole::RightToes)};
    if (feet[0].ankle) ankleRest = Dot(Way(model, *feet[0].ankle), model.UpAxis());
    return true;
}

void VaelPlayerVisual::OnDisabled() {
    if (!blend) return;
    items.Hide();
    hold->Restore();
    push->Restore();
    hold.reset();
    push.reset();
    blend.reset();
    pushWeight = 0;
    groundLift = 0;
    onTerrain = false;
    if (animator) animator->Object().SetLocalPosition(DVec3(*modelRest));
    ShowBody(true);
}

// Each frame

void VaelPlayerVisual::Update() {
    if (ragdoll || (!blend && !SetUp())) return;
    hold->Restore();
    push->Restore();
    if (walker) ReadWalker();
    bool posed = InVehicle() || state.lounge != AstronautState::Lounge::Nowhere;
    pushWeight = posed ? MoveTowards(pushWeight, 1, PushRate * Time::Delta()) : 0;
    if (InVehicle()) return blend->Push(state.vehicle && !state.vehicle->Seated() ? state.pushSpeed : 0);
    float jumpSpeed = world ? std::sqrt(2 * world->settings.gravity * world->settings.jumpHeight) : 0;
    blend->Step(state, items.CleaningTool(), UpHere(), Object().ForwardAxis(), std::max(jumpSpeed, 0.01f));
}

void VaelPlayerVisual::LateUpdate() {
    if (!blend) return;
    if (ragdoll) {
        items.Hide();
    } else {
        FollowMallet();
        FitToGround();
        if (InVehicle() && state.seat) push->ApplySeat(*state.seat, VehicleSeat, pushWeight);
        if (state.lounge == AstronautState::Lounge::Seated) push->ApplySeat(Object(), Armchair, pushWeight);
        if (hockey)
            push->ApplyReach(Object(), hockey->MalletWorld(hockeySide) + DVec3(Object().UpAxis() * OnMallet),
                             pushWeight);
        if (InVehicle() && state.vehicle)
            push->Apply(*state.vehicle, pushWeight, state.pushSpeed, state.vehicle->motion.steering);
        WatchFeet();
        items.Pose(*hold);
    }
    for (Renderer* renderer : renderers) {
        if (renderer) renderer->SetHidden(hide_reason::InCab, state.inCab);
    }
    bool shows = SeenFromOutside() && !hiddenForView;
    if (shows != visible) ShowBody(shows);
    if (shows && state.grounded && !ragdoll && !InVehicle()) ShadeFloor();
}

/// In a hall the sun casts no shadows. If contact shading is switched off as well, astronauts would seem to
/// hover without this dark patch under them.
void VaelPlayerVisual::ShadeFloor() const {
    if (Environment::Current().contactShade <= 0 || CurrentGraphicsSettings().contactShade) return;
    constexpr float Lift = 0.015f, Width = 1, Length = 0.8f; // metres
    static const auto shade = std::make_shared<Material>("Vael/FloorShade");
    const SceneObject& model = animator->Object();
    DMat4 place(Compose(Vec3(0), Look(UpHere(), model.ForwardAxis()), Vec3(Width, Length, 1)));
    place[3] += DVec4(model.ExactPosition() + DVec3(UpHere() * Lift), 0);
    DrawMesh(Mesh::Quad(), 0, shade, place, {.castShadows = CastShadows::Off, .receiveShadows = false});
}

void VaelPlayerVisual::ReadWalker() {
    world = walker->world;
    state.velocity = walker->OwnVelocity();
    state.grounded = walker->Grounded();
    state.mounted = walker->Mounted();
    state.resting = walker->Resting();
    const auto* lounge = Object().Get<VaelLoungePlayer>();
    const VaelLoungeSpot* spot = lounge && state.resting ? lounge->Spot() : nullptr;
    state.lounge = !spot            ? AstronautState::Lounge::Nowhere
                   : spot->Seated() ? AstronautState::Lounge::Seated
                                    : AstronautState::Lounge::AtHockey;
    state.climbing = walker->Climbing();
    state.climbHeight = walker->ClimbHeight();
    ReadVehicle();
    state.jetpackWorn = walker->JetpackBoosts() > 0;
    state.thrusting = walker->Thrusting();
    state.boostsLeft = walker->BoostsLeft();
    state.bootsWorn = walker->OwnsGravityBoots();
    state.bootsOn = walker->GravityBootsOn();
    auto* brush = Object().Get<VaelBrush>();
    state.tool = brush ? brush->EquippedDefinition() : nullptr;
    state.cleaning = brush && brush->Sweeping();
    const auto* hands = Object().Get<VaelDustCanisterInteraction>();
    const VaelDroppedCanister* capsule = hands ? hands->Carried() : nullptr;
    state.carrying = capsule != nullptr;
    if (capsule) {
        state.cargo = capsule->cargo;
        state.capsuleFill = CapsuleFill(*capsule);
    }
    const auto* coffee = Object().Get<VaelCoffee>();
    state.mug = coffee ? coffee->Code() : 0;
    auto* inventory = Object().Get<VaelDustInventory>();
    state.toolFill = inventory ? inventory->HeldFill() : 0;
}

bool VaelPlayerVisual::InVehicle() const { return state.mounted && (state.vehicle || state.seat); }

void VaelPlayerVisual::ReadVehicle() {
    const Ride* ride = walker->Driven();
    state.vehicle = ride ? ride->Object().InChildren<VaelAuthoredVehicleView>() : nullptr;
    state.seat = walker->Passenger() ? walker->Seat() : nullptr;
    state.pushSpeed = ride ? Dot(ride->Velocity(), ride->Object().ForwardAxis()) : 0;
    state.inCab = state.vehicle && state.vehicle->enclosedCab;
}

Vec3 VaelPlayerVisual::ModelRest() const {
    return modelRest ? *modelRest : animator ? animator->Object().LocalPosition() : Vec3(0);
}

Vec3 VaelPlayerVisual::UpHere() const {
    return world ? Normalize(Way(world->Object(), Object())) : Object().UpAxis();
}

bool VaelPlayerVisual::SeenFromOutside() const {
    return !walker || !(walker->IsFirstPerson() || walker->CameraAtEyes() || walker->SeatedFirstPerson());
}

/// If `on` is false, the body only casts its shadow. The player at this computer casts none in the light of
/// their own helmet lamp then.
void VaelPlayerVisual::ShowBody(bool on) {
    visible = on;
    for (Renderer* renderer : renderers) {
        if (!renderer) continue;
        renderer->options.castShadows = on ? CastShadows::On : CastShadows::Only;
        if (walker) renderer->options.lightMask = on ? light_bit::Outside : light_bit::OwnBody;
    }
    if (trim) trim->SetHidden(hide_reason::ThrowsNoShadow, !on);
    auto* lit = walker && on ? Object().Get<VaelInteriorLit>() : nullptr;
    if (lit) VaelInteriorLit::Mark(Object(), lit->In());
}

// On the ground

/// At an air-hockey table the astronaut steps sideways to follow their mallet.
void VaelPlayerVisual::FollowMallet() {
    if (state.lounge != AstronautState::Lounge::AtHockey) {
        hockey = nullptr;
        aside = 0;
        return;
    }
    // null while a crewmate is still walking up to the table
    hockey = VaelAirHockey::Nearest(Object().ExactPosition(), hockeySide);
    if (!hockey) return;
    Vec3 way = Way(Object().ExactPosition(), hockey->MalletWorld(hockeySide));
    float wanted = Clamp(Dot(way, Object().RightAxis()), -FarthestStep, FarthestStep);
    aside += (wanted - aside) * Ease(StepRate, Time::Delta());
}

/// The physical body stands on the bare ground; the boots stand in the dust that lies on it.
void VaelPlayerVisual::FitToGround() {
    Vec3 up = UpHere();
    groundLift += (LiftOntoDust(up) - groundLift) * Ease(LiftRate, Time::Delta());
    animator->Object().SetLocalPosition(
        DVec3(*modelRest + Right * aside + Object().VectorToLocal(up * groundLift)));
}

/// Whether something other than the ground is under the soles, such as a low deck or a boulder: it has no
/// dust for boots to sink into.
bool VaelPlayerVisual::StandsOnThings(DVec3 soles, Vec3 up) const {
    RayHit below;
    return RayCast(soles + DVec3(up * GroundReach), -up, 2 * GroundReach, below, {.layers = 1}) &&
           !world->ground.IsTerrainCollider(*below.collider);
}

float VaelPlayerVisual::LiftOntoDust(Vec3 up) {
    onTerrain = false;
    if (!world || !world->ground.Terrain() || !state.OnFoot() || !state.grounded) return 0;
    DVec3 rest = PointOf(Object(), *modelRest);
    Vec3 normal;
    float above = Dot(Way(DVec3(world->dust.BedrockPoint(Vec3(rest), normal)), rest), up);
    if (std::abs(above) >= GroundReach || (above > LowestDeck && StandsOnThings(rest, up))) return 0;
    onTerrain = true;
    float dust = 0;
    for (const Foot& foot : feet)
        dust = std::max(dust, world->dust.VisibleHeight(foot.ankle ? foot.ankle->Position() : Vec3(rest)));
    return Clamp(dust - BootSink - above, -MostLift, MostLift);
}

std::optional<VaelToolHoldPose::Surface> VaelPlayerVisual::WorkSurface(DVec3 near) const {
    if (!onTerrain) return std::nullopt;
    Vec3 normal, ground = world->dust.BedrockPoint(Vec3(near), normal);
    return VaelToolHoldPose::Surface{
        DVec3(ground + normal * (world->dust.VisibleHeight(Vec3(near)) * DustBite)), normal};
}

void VaelPlayerVisual::WatchFeet() {
    bool pushes = state.mounted && state.vehicle && !state.vehicle->Seated() && !state.inCab;
    if (!world || !world->ground.Terrain() || !feet[0].ankle || !feet[1].ankle ||
        !(state.OnFoot() || pushes)) {
        for (Foot& foot : feet) foot.raised = true;
        return;
    }
    Vec3 up = UpHere();
    for (Foot& foot : feet) {
        float height = Dot(Way(animator->Object(), *foot.ankle), up) - ankleRest;
        if (!foot.raised) {
            foot.raised = height > FootUp;
        } else if (height <= FootDown && (state.grounded || pushes)) {
            foot.raised = false;
            footfalls++;
            StampPrint(foot, up);
        }
    }
}

void VaelPlayerVisual::StampPrint(const Foot& foot, Vec3 up) {
    constexpr float PuffAhead = 0.06f; // metres from the ankle to where the dust flies up
    // The strength of the puff is 0.35, and 1 / `FullSpeed` more for each m/s, up to 1.
    constexpr float FullSpeed = 3;
    VaelDustPrints& prints = VaelDustPrints::For(*world);
    Vec3 ankle = foot.ankle->Position();
    if (!prints.Dusty(ankle)) return;
    Vec3 toward = foot.toes ? Way(*foot.ankle, *foot.toes) : Object().ForwardAxis();
    prints.Boot(ankle, toward, up, 1);
    Vec3 motion = InVehicle() ? state.vehicle->Object().ForwardAxis() * state.pushSpeed : state.velocity;
    prints.Puff(ankle + Normalize(ProjectOnPlane(toward, up)) * PuffAhead, up, motion,
                Clamp01(Length(ProjectOnPlane(motion, up)) / FullSpeed + 0.35f));
}
