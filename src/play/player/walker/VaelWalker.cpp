#include "play/player/walker/VaelWalker.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/input/Cursor.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleCollider.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/capsules/stations/VaelStationBuildings.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/leisure/bunks/VaelBunks.h"
#include "play/player/body/VaelHelmetLamp.h"
#include "play/player/spawn/VaelSpawnArea.h"
#include "play/player/walker/Ride.h"
#include "play/vehicles/VaelVehiclePassenger.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"
#include "world/tools/WorldInventories.h"

namespace {

constexpr float EarthGravity = 9.81f;
// Metres from the ground up to the middle of a player who is put onto it, and how many degrees down players
// look when they arrive at a station.
constexpr float ArrivalHeight = 1.2f, ArrivalPitch = 12;
constexpr float FirstPitch = 6; // how many degrees down new players look, beside a bunk
constexpr float LampClick = 0.5f;
constexpr double ExitEvery = 0.5;  // seconds between two searches for a place beside the vehicle
constexpr float StandLift = 0.05f; // metres from the ground to the soles when a player stands up after a fall
constexpr float FlatFacing = 1e-4f; // squared length; shorter directions along the ground are ignored

} // namespace

void VaelWalker::OnCreated() {
    body = Object().Get<Body>();
    body->FreezeRotation(true);
    body->SetContinuous(true);
    up = DrawnUp();
}

void VaelWalker::OnStart() {
    world->ground.Start();
    VaelInteriorLit::Track(Object());
    // The tool in the player's hand is below the camera in the tree.
    if (viewCamera) VaelInteriorLit::Track(viewCamera->Object());
}

void VaelWalker::OnDisabled() {
    steering = {};
    Cursor::Set({CursorLock::None, true});
}

void VaelWalker::OnDestroyed() {
    VaelSpawnArea* area = world ? world->Object().Get<VaelSpawnArea>() : nullptr;
    if (area) area->Release(*this);
}

// The save contains where the player stood last, so they can't arrive before it has been read.
bool VaelWalker::Arrive() {
    if (!world->ground.ProgressLoaded()) return false;
    auto* buildings = world->Object().Get<VaelStationBuildings>();
    if (buildings && !buildings->HomeStands()) return false;
    if (auto last = world->places.TryGetPlayerPlace(UpgradePlayer())) {
        Place(last->place.position, last->place.ahead, last->pitch);
        camera.view = CameraView(last->view);
        Cursor::Set({CursorLock::Locked, false});
        return true;
    }
    newHire = world->inventories.StartEmptyHanded(UpgradePlayer());
    if (auto bunk = VaelBunks::StandBeside(VaelLobby::LocalMemberIndex()))
        Place(bunk->position, bunk->facing, FirstPitch);
    else
        ReturnToStation();
    Cursor::Set({CursorLock::Locked, false});
    return true;
}

void VaelWalker::NotePlace(DVec3 position) const {
    world->places.NotePlayerPlace(UpgradePlayer(), MoonPlace(position, heading), camera.pitch,
                                  int(camera.view));
}

/// Notes where a player who leaves the game in a vehicle comes back: beside it. Finding a free spot there
/// takes a search, so it isn't done in every frame.
void VaelWalker::NoteExit() {
    if (Time::Unscaled() < nextExit) return;
    nextExit = Time::Unscaled() + ExitEvery;
    auto* passenger = Passenger() ? Object().Get<VaelVehiclePassenger>() : nullptr;
    if (passenger && passenger->Seat() > 0) NotePlace(passenger->ExitSpot());
    if (Driven()) NotePlace(Driven()->ExitSpot());
}

void VaelWalker::Update() {
    if (!arrived) arrived = Arrive();
    if (Mounted() && !seat.seat) LeaveVehicle(Object().ExactPosition()); // the vehicle is gone
    if (viewCamera) VaelInput::SetPlay({MenuBlocked(), Mounted(), Building()});
    controls.ShareCursor();
    // During a close-up nothing is stored, because the look editor has changed the view.
    if (arrived && posture == Posture::OnFoot && !CloseUp()) NotePlace(body->ExactPosition());
    if (Mounted()) NoteExit();
    if (MenuBlocked() || !arrived)
        steering = {};
    else
        controls.Read();
    if (body->Kinematic()) return;
    Vec3 drawnUp = DrawnUp();
    Object().SetRotation(Look(HeadingAcross(drawnUp), drawnUp));
}

// What the player does, and may do

void VaelWalker::Become(Posture next) {
    // A body that code moves is kinematic. The `CapsuleCollider` of a player who rests, rides or tumbles is
    // switched off.
    bool byHand = false, solid = true;
    switch (next) {
    case Posture::OnFoot:
    case Posture::Held:
    case Posture::Flying:
        break;
    case Posture::Climbing:
    case Posture::Travelling:
        byHand = true;
        break;
    case Posture::Resting:
    case Posture::Driving:
    case Posture::Passenger:
    case Posture::Knocked:
        byHand = true;
        solid = false;
        break;
    }
    if (Mounted() && next != Posture::Driving && next != Posture::Passenger) seat.Leave();
    posture = next;
    steering = {};
    if (byHand && !body->Kinematic()) body->SetVelocity(Vec3(0));
    body->SetKinematic(byHand);
    Object().Get<CapsuleCollider>()->SetEnabled(solid);
}

bool VaelWalker::MayLieDown() const { return body && (posture == Posture::OnFoot || Held() || Climbing()); }

void VaelWalker::SetHeld(bool on) {
    if (on && posture == Posture::OnFoot) posture = Posture::Held;
    if (!on && Held()) posture = Posture::OnFoot;
}

bool VaelWalker::MayMove() const {
    return !UIBlocked() && !Resting() && !Knocked() && !Survey() && !Overview();
}
bool VaelWalker::MayAct() const {
    return !UIBlocked() && !Building() && !Mounted() && !Knocked() && Time::Scale() > 0;
}
bool VaelWalker::MayAim() const { return !UIBlocked() && !Mounted() && !Knocked() && IsFirstPerson(); }
bool VaelWalker::MayReach() const { return MayAim() && !Building(); }

// Where the player is and how they move

MoonPlace VaelWalker::Where() const { return MoonPlace(Object().ExactPosition(), heading); }

// Until the ground is ready, nothing would carry the player.
void VaelWalker::PhysicsStep() {
    if (!arrived) return;
    if (!world->ground.Ready()) {
        // Nothing pulls the player down yet. A floor that pushes their feet out must not send them up.
        if (!body->Kinematic()) body->SetVelocity(Vec3(0));
        return;
    }
    if (!MenuBlocked()) controls.Steer(); // keys pressed in this frame count in its first physics step
    if (Climbing())
        ladder.Climb();
    else if (!body->Kinematic())
        motion.Step();
}

void VaelWalker::LateUpdate() {
    seat.Follow();
    camera.Place();
    Environment::Current().up = DrawnUp();
}

Vec3 VaelWalker::UpAt(DVec3 position) const { return MoonPlace::UpAt(position); }
Vec3 VaelWalker::DrawnUp() const { return UpAt(Object().ExactPosition()); }
Vec3 VaelWalker::HeadingAcross(Vec3 drawnUp) const { return FromTo(up, drawnUp) * heading; }

void VaelWalker::FollowGround() {
    Vec3 now = UpAt(body->ExactPosition());
    heading = Normalize(ProjectOnPlane(HeadingAcross(now), now));
    up = now;
}

void VaelWalker::Turn(Vec2 degrees) {
    if (Mounted()) return seat.Turn(degrees);
    heading = AxisTurn(up, degrees.x) * heading;
    camera.Tilt(degrees.y);
}

void VaelWalker::TurnTo(Vec3 facing) {
    Vec3 along = ProjectOnPlane(facing, up);
    if (LengthSquared(along) > FlatFacing) heading = Normalize(along);
}

Vec3 VaelWalker::MoveDirection() const {
    return heading * steering.move.y + Cross(up, heading) * steering.move.x;
}

Vec3 VaelWalker::OwnVelocity() const {
    if (!body) return Vec3(0);
    Vec3 velocity = body->Velocity(), carried = CarriedVelocity();
    float square = Dot(carried, carried);
    return square < 1e-6f ? velocity : velocity - carried * Clamp01(Dot(velocity, carried) / square);
}

// The player's hands and gear

bool VaelWalker::HandCollectHeld() const {
    return VaelInput::Interact.Held() && !UIBlocked() && !Mounted() && !VaelInput::Typing();
}

PlayerId VaelWalker::UpgradePlayer() const { return VaelCrew::LocalPlayerId(); }
float VaelWalker::Gravity() const {
    return GravityBootsOn() ? EarthGravity : world ? world->settings.gravity : 0;
}
bool VaelWalker::OwnsGravityBoots() const {
    return world && world->upgrades.HasGravityBoots(UpgradePlayer());
}
int VaelWalker::JetpackBoosts() const { return world ? world->upgrades.JetpackBoosts(UpgradePlayer()) : 0; }

bool VaelWalker::SetGravityBoots(bool on) {
    if (on && !OwnsGravityBoots()) return false;
    motion.SetGravityBoots(on);
    return true;
}

void VaelWalker::ToggleLamp() {
    auto* lamp = Object().Get<VaelHelmetLamp>();
    if (!lamp) return;
    lamp->on = !lamp->on;
    if (auto* audio = Object().Get<VaelPlayerAudio>()) audio->PlayEffect(VaelSound::UiClick, LampClick);
}

// Being moved, turned or made to fly

void VaelWalker::PutAt(DVec3 position, Vec3 facing) {
    LeaveLadderAndBed();
    up = UpAt(position);
    // A player whose middle is below the ground would fall through it. On a slope, a place just beside a
    // vehicle may already be that low.
    if (world->ground.Ready()) {
        double ground = double(world->ground.MeshGround(up));
        if (Length(position) < ground) position = DVec3(up) * (ground + double(ArrivalHeight));
    }
    heading = Normalize(ProjectOnPlane(Forward, up));
    TurnTo(facing);
    Object().SetPose(position, Look(heading, up));
    body->SetVelocity(Vec3(0));
    motion.Release();
    camera.Cut();
}

void VaelWalker::Teleport(DVec3 position, bool refreshDetails) {
    if (!body || !world || Mounted()) return;
    PutAt(position, heading);
    if (refreshDetails) world->ground.RefreshDetails(true);
}

void VaelWalker::Place(DVec3 position, Vec3 facing, float pitch) {
    PutAt(position, facing);
    camera.pitch = Clamp(pitch, -85.0f, 85.0f);
    world->ground.AddObserver(Object());
    world->ground.RefreshDetails(true);
}

void VaelWalker::Face(Vec3 facing, float pitch) {
    if (!body || !world || Mounted()) return;
    TurnTo(facing);
    camera.CloseMapView();
    camera.pitch = Clamp(pitch, -85.0f, 85.0f);
}

void VaelWalker::LookAt(DVec3 point) {
    Vec3 way(point - viewCamera->Object().ExactPosition());
    Face(way, -std::asin(Dot(Normalize(way), Up())) * RadiansToDegrees);
}

void VaelWalker::SetFlying(bool on, bool throughWalls) {
    if (!body || !world || Mounted()) return;
    LeaveLadderAndBed();
    auto& capsule = *Object().Get<CapsuleCollider>();
    bool wasInWalls = !capsule.Enabled();
    Become(on ? Posture::Flying : Posture::OnFoot);
    capsule.SetEnabled(!on || !throughWalls);
    body->SetVelocity(Vec3(0));
    motion.Release(WalkerMotion::LetGoSeconds);
    if (wasInWalls && capsule.Enabled()) motion.Unstick();
}

// Ladders, bunks and seats

void VaelWalker::StartClimb(const LadderLine& line) {
    if (CanGrabLadder()) ladder.Grab(line);
}

void VaelWalker::Rest(DVec3 position, Quat rotation, Vec3 look) {
    if (!MayLieDown()) return;
    restReturn = body->ExactPosition();
    restedOnLadder = Climbing();
    Become(Posture::Resting);
    Object().SetPose(position, rotation);
    up = UpAt(position);
    TurnTo(look);
    motion.Hold();
    camera.BeginRest();
}

void VaelWalker::GetUp() {
    if (!Resting()) return;
    bool onLadder = restedOnLadder;
    camera.EndRest();
    LeaveLadderAndBed();
    up = UpAt(restReturn);
    Object().SetPose(restReturn, Look(heading, up));
    motion.Release();
    if (onLadder) ladder.Resume();
}

void VaelWalker::LeaveLadderAndBed() {
    if (!Climbing() && !Resting()) return;
    restedOnLadder = false;
    Become(Posture::OnFoot);
}

// Vehicles

void VaelWalker::MountVehicle(SceneObject& where) {
    if (!body) return;
    Become(Posture::Driving);
    seat.Drive(where);
}

void VaelWalker::MountPassenger(SceneObject& where, SceneObject& vehicle) {
    if (!body) return;
    if (!Passenger()) Become(Posture::Passenger);
    seat.RideAlong(where, vehicle);
}

void VaelWalker::LeaveVehicle(DVec3 position, Vec3 velocity) {
    if (!Mounted()) return;
    Become(Posture::OnFoot);
    up = UpAt(position);
    TurnTo(heading);
    Object().SetPose(position, Look(heading, up));
    body->SetVelocity(velocity);
    motion.Release(WalkerMotion::LetGoSeconds);
    camera.Cut();
}

Ride* VaelWalker::Ridden() const { return seat.Vehicle(); }

// Views

void VaelWalker::CycleView() {
    if (Passenger()) seat.atEyes = !seat.atEyes;
    if (!Mounted()) camera.CycleView();
    if (Passenger()) camera.Cut();
}

// Knocked over

bool VaelWalker::Knock() {
    if (posture != Posture::OnFoot && !Held()) return false;
    Become(Posture::Knocked);
    motion.Release();
    return true;
}

void VaelWalker::FollowRagdoll(DVec3 hips) {
    if (!Knocked()) return;
    up = UpAt(hips);
    TurnTo(heading);
    body->MoveTo(hips, Look(heading, up));
}

void VaelWalker::StandUp(DVec3 feet, Vec3 facing) {
    if (!Knocked()) return;
    const auto& capsule = *Object().Get<CapsuleCollider>();
    Vec3 out = UpAt(feet);
    camera.pitch = 0;
    Become(Posture::Knocked);
    body->SetKinematic(false);
    Object().Get<CapsuleCollider>()->SetEnabled(true);
    PutAt(feet + DVec3(out * (capsule.Height() / 2 - capsule.Centre().y + StandLift)), facing);
    // In views from outside, the camera glides up with the player instead of jumping.
    if (!IsFirstPersonView()) camera.StartBlend();
}

void VaelWalker::Recover() {
    if (Knocked()) Become(Posture::OnFoot);
}

// To another station

bool VaelWalker::TravelTo(const VaelStationSites::Site& site) {
    if (!body || !world || Mounted() || Knocked() || !StandAtStation(site)) return false;
    Become(Posture::Travelling);
    NotePlace(body->ExactPosition()); // so that players who quit meanwhile haven't paid for nothing
    return true;
}

void VaelWalker::EndTravel() {
    if (!Travelling()) return;
    Become(Posture::OnFoot);
    motion.Release();
}

bool VaelWalker::StandAtStation(const VaelStationSites::Site& site) {
    VaelSpawnArea* area = world->Object().Get<VaelSpawnArea>();
    std::optional<int> slot = area->TryReserve(*this, VaelLobby::LocalMemberIndex());
    if (!slot) {
        LogWarning("Spawn crater is full ({} players).", VaelSpawnArea::Capacity);
        return false;
    }
    VaelSpawnArea::Pose pose = area->GroundPose(*slot, site.turn);
    Place(pose.position + DVec3(UpAt(pose.position) * ArrivalHeight), pose.rotation * Forward, ArrivalPitch);
    return true;
}

void VaelWalker::ReturnToStation() {
    const auto* nearest =
        world->stations.Nearest(Vec3(Object().ExactPosition() - world->Object().ExactPosition()));
    StandAtStation(nearest ? nearest->site : VaelStationSites::North);
}
