#include "play/crew/VaelRemotePlayer.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleCollider.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/leisure/bunks/VaelBunks.h"
#include "play/player/body/VaelHelmetLamp.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/look/VaelAstronautAppearance.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelRunOver.h"
#include "play/vehicles/VaelVehiclePassenger.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/numbers/Layers.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldGround.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

constexpr float Radius = 0.45f, Height = 1.9f; // metres; of the crewmate's body
// Metres from the middle of the crewmate's body up to their name: usually, and while they lie.
constexpr float TagHeight = 1.3f, FlatTagHeight = 0.7f;
constexpr double Jump = 5; // metres in one physics step; more is a jump to another place
// Metres from the head's bone. A camera that is closer doesn't show the crewmate, since players can walk
// through each other.
constexpr double InsideHelmet = 0.5;

constinit VaelPlayerVisual& (*makeModel)(SceneObject&) = nullptr;

} // namespace

void VaelRemotePlayer::SetModel(VaelPlayerVisual& (*make)(SceneObject&)) { makeModel = make; }

VaelRemotePlayer& VaelRemotePlayer::Spawn(VaelWorld& world, uint64_t netId) {
    std::string name = VaelLobby::PlayerName(netId);
    SceneObject& object = SceneObject::CreateInactive("Crewmate - " + name);
    auto& player = object.Add<VaelRemotePlayer>();
    player.netId = netId;
    player.name = name;
    player.world = world;
    player.lastHeard = Time::Now();
    player.visual = makeModel(object);
    player.visual->world = world;
    player.lamp = object.Add<VaelHelmetLamp>();
    object.SetLayerOfTree(layer::NeverHit);
    VaelInteriorLit::Track(object);
    VaelLobby::Changed().Add(&player, &VaelRemotePlayer::ShowLook);

    SceneObject& solid = SceneObject::CreateInactive("Crewmate body - " + name);
    solid.SetLayer(layer::NeverHit);
    solid.Add<CapsuleCollider>(Vec3(0), Radius, Height);
    player.body = solid.Add<Body>();
    player.body->SetKinematic(true);
    return player;
}

void VaelRemotePlayer::OnEnabled() {
    ShowLook();
    if (body) body->Object().SetActive(true);
    // Friends walk through each other: nobody can be pushed about or shut in.
    auto* own = FindFirst<VaelWalker>();
    if (body && own)
        Collider::Ignore(*own->Object().Get<CapsuleCollider>(), *body->Object().Get<CapsuleCollider>());
    if (world) world->ground.AddObserver(Object(), true);
}

void VaelRemotePlayer::OnDisabled() {
    if (world) world->ground.RemoveObserver(Object());
    if (body) body->Object().SetActive(false);
}

void VaelRemotePlayer::OnDestroyed() {
    if (body) body->Object().Destroy();
    if (seat) seat->Destroy();
}

bool VaelRemotePlayer::Resting() const { return visual && visual->state.resting; }

void VaelRemotePlayer::Play(std::string as, const VaelAstronautLook& look) {
    name = std::move(as);
    ownLook = look;
    ShowLook();
}

void VaelRemotePlayer::ShowLook() {
    if (!ownLook) name = VaelLobby::PlayerName(netId);
    VaelAstronautLook look = ownLook.value_or(VaelAstronautLook());
    for (const VaelLobby::Member& member : VaelLobby::Members()) {
        if (member.id == netId) look = VaelAstronautLook::TryDecode(member.look).value_or(look);
    }
    if (visual && visual->animator)
        visual->animator->Object().Get<VaelAstronautAppearance>()->ShowCrewmate(&look);
}

void VaelRemotePlayer::Receive(const CrewPose& pose, double sent) {
    lastHeard = Time::Now();
    bool comes = !Object().ActiveSelf(), otherTool = comes || pose.tool != latest.tool;
    latest = pose;
    if (!OnCrewVael()) return Object().SetActive(false);
    track.Add(sent, Time::Unscaled(),
              {DVec3(pose.position), Normalize(pose.rotation), pose.velocity, pose.carried});

    AstronautState& state = visual->state;
    if (otherTool) state.tool = pose.tool.empty() ? nullptr : world->upgrades.Catalog()->Tool(pose.tool);
    state.grounded = pose.flags & CrewPose::Grounded;
    state.mounted = pose.flags & CrewPose::Mounted;
    state.cleaning = pose.flags & CrewPose::Cleaning;
    state.carrying = pose.flags & CrewPose::Carrying;
    state.climbing = pose.flags & CrewPose::Climbing;
    state.lounge = AstronautState::Lounge(std::min<uint8_t>(pose.lounge, 2));
    // No flag says that a player lies in bed. Their tilt shows it: its cosine is then below this.
    constexpr float Lying = 0.7f;
    state.resting = pose.lounge > 0 || (!state.mounted && !(pose.flags & CrewPose::Flattened) &&
                                        Dot(Normalize(pose.rotation) * Up, Normalize(pose.position)) < Lying);
    state.toolFill = float(pose.toolFill) / 255;
    state.mug = pose.coffee;
    const WorldCapsules& capsules = world->capsules;
    if (const auto* capsule = capsules.Find(capsules.InHand(VaelCrew::PlayerId(netId)))) {
        state.cargo = capsule->cargo;
        state.capsuleFill = CapsuleFill(*capsule);
    }
    state.thrusting = pose.gear & CrewPose::Thrusting;
    state.bootsOn = pose.gear & CrewPose::BootsOn;
    state.jetpackWorn = pose.gear & CrewPose::JetpackWorn;
    state.bootsWorn = pose.gear & CrewPose::BootsWorn;
    state.boostsLeft = pose.gear / CrewPose::BoostsAt & 7;
    auto* fleet = world->Object().Get<VaelFleet>();
    if (pose.vehicle && pose.seat == 0 && fleet && MayDrive(pose.vehicle))
        fleet->Receive({pose.vehicle, pose.driven}, sent, name);
    auto& fall = VaelRunOver::Of(Object());
    if (pose.vehicle) fall.left = pose.vehicle;
    fall.crewmate = true;
    fall.reportedFlat = pose.flags & CrewPose::Flattened;
    fall.reportedVelocity = pose.velocity;
    lamp->Receive(pose.lamp & 128, pose.lamp & 15, pose.lampPitch);
    if (!comes) return;
    Object().SetPose(DVec3(pose.position), Normalize(pose.rotation));
    Object().SetActive(true);
}

/// Whether the crewmate can drive this vehicle: not while another crewmate holds it. A modified game could
/// otherwise throw passengers about, or run people over.
bool VaelRemotePlayer::MayDrive(StorageId vehicle) const {
    const VaelOwnedVehicle* known = world->vehicles.Find(vehicle);
    Machine holder = known ? world->crew.MachineOf(known->holder) : Machine();
    return !holder || holder == Machine{netId};
}

void VaelRemotePlayer::Update() {
    if (track.Empty()) return;
    PoseTrack::Pose shown = track.At(Time::Unscaled());
    visual->state.velocity = shown.velocity - shown.carried;
    if (visual->state.climbing) // the height up the ladder moves arms and legs
        visual->state.climbHeight = VaelBunks::LadderHeight(shown.position).value_or(0);
    if (!SitInVehicle()) Object().SetPose(shown.position, shown.rotation);
    if (!head && visual->animator) head = visual->animator->Object().FindDeep("CC_Base_Head");
    const Camera* eye = Camera::Main();
    visual->hiddenForView =
        head && eye && Distance(head->ExactPosition(), eye->Object().ExactPosition()) < InsideHelmet;
}

/// Puts the crewmate on their seat in the vehicle as this computer shows it: on a path of their own, they
/// would drift out of the seat. False if they aren't in a vehicle, or if it isn't shown here.
bool VaelRemotePlayer::SitInVehicle() {
    AstronautState& state = visual->state;
    auto* fleet = latest.vehicle ? world->Object().Get<VaelFleet>() : nullptr;
    const Ride* ride = fleet ? fleet->Find(latest.vehicle) : nullptr;
    auto* view = ride ? ride->Object().Get<VaelAuthoredVehicleView>() : nullptr;
    bool drives = view && latest.seat == 0 && view->driverAnchor;
    bool rides = view && latest.seat > 0 && latest.seat < VaelVehicleSeats::Count(view->row);
    state.vehicle = drives ? view : nullptr;
    state.inCab = drives && view->enclosedCab;
    state.pushSpeed = drives ? view->motion.speed : 0;
    state.seat = nullptr;
    if (drives) Object().SetPose(view->driverAnchor->ExactPosition(), view->driverAnchor->Rotation());
    if (rides) {
        if (!seat) seat = SceneObject::Create("Crewmate's seat");
        auto place = VaelVehiclePassenger::PlaceOf(*view, latest.seat);
        seat->SetPose(place.position, place.rotation);
        Object().SetPose(place.position, place.rotation);
        state.seat = seat;
    }
    return drives || rides;
}

void VaelRemotePlayer::PhysicsStep() {
    if (!body) return;
    body->Object().Get<CapsuleCollider>()->SetEnabled(
        !(latest.flags & (CrewPose::Mounted | CrewPose::Flattened)));
    DVec3 there = Object().ExactPosition();
    if (Distance(body->ExactPosition(), there) > Jump) // moving there, it would hit like a bullet
        return body->Object().SetPose(there, Object().Rotation());
    body->MoveTo(there, Object().Rotation());
}

Collider* VaelRemotePlayer::Solid() const { return body ? body->Object().Get<CapsuleCollider>() : nullptr; }

DVec3 VaelRemotePlayer::NameTag() const {
    const AstronautState& state = visual->state;
    bool inBed = state.resting && state.lounge == AstronautState::Lounge::Nowhere;
    bool lies = inBed || latest.flags & CrewPose::Flattened;
    DVec3 place = Object().ExactPosition();
    return place + Normalize(place) * double(lies ? FlatTagHeight : TagHeight);
}
