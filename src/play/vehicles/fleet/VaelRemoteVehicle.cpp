#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeCargo.h"
#include "play/vehicles/VaelVehiclePassenger.h"
#include "play/vehicles/VaelVehicleRunOver.h"
#include "play/vehicles/VehicleInteraction.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "play/vehicles/view/VaelVehicleLights.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

constexpr double DrivenFor = 0.6; // seconds after the driver's last report in which it still counts as driven
// Seconds after the driver's last report at which it moves to its place in the world's record. By then that
// is where the driver left it.
constexpr double ParkedAfter = 2.5;
constexpr float Settling = 6; // how fast it approaches its place, per second
constexpr double Far = 8;     // metres; a vehicle farther from its place is put there at once
// Metres in one physics step. No vehicle drives that fast, so one that is reported farther away is put there
// at once.
constexpr double Leap = 2;
constexpr double There = 1e-3;
constexpr float HeardDust = 0.5f; // for `VehicleMotion::collecting`, since the true value isn't sent

} // namespace

void VaelRemoteVehicle::Initialize(VaelWorld& of, int kind, StorageId id) {
    world = of;
    row = kind;
    storage = id;
    parked = Object().ExactPosition();
    parkedTurn = Object().Rotation();
    body = Object().GetOrAdd<Body>();
    body->SetKinematic(true);
    Object().Get<VaelAuthoredVehicleView>()->ComeAlive(of, row);
    Object().GetOrAdd<VaelPrototypeCargo>().SetUp(of, storage, VaelPrototypeCatalog::Vehicle(row)->capacity);
    Object().GetOrAdd<VehicleInteraction>();
    Object().GetOrAdd<VaelVehicleRunOver>();
    VaelInteriorLit::Track(Object());
}

bool VaelRemoteVehicle::Driven() const { return Time::Unscaled() < heard + DrivenFor; }

void VaelRemoteVehicle::Park(Vec3 position, Quat rotation, bool lights) {
    parked = DVec3(position);
    parkedTurn = rotation;
    if (!Driven()) lit = lights;
}

void VaelRemoteVehicle::Receive(const VehicleState& state, double sent, std::string_view by) {
    if (!Driven()) track.Clear();
    latest = state;
    driver = by;
    lit = state.flags & VehicleState::Lights;
    heard = Time::Unscaled();
    track.Add(sent, Time::Now(), {DVec3(state.position), glm::normalize(state.rotation), state.velocity});
}

std::string VaelRemoteVehicle::Label() const {
    return world ? world->vehicles.Label(storage) : std::string();
}

Answer VaelRemoteVehicle::Enter(VaelWalker& player) {
    if (VaelDustCanisterInteraction::Carries(player))
        return Answer::No(VaelLoc::T("Place the carried capsule before driving."));
    return world->vehicles.holders.AskFor(storage);
}

Answer VaelRemoteVehicle::Board(VaelWalker& player) { return VaelVehiclePassenger::Board(player, *this); }

// When frames are slow, the body moves in uneven steps, so a driven vehicle's speed comes from its driver's
// reports.
Vec3 VaelRemoteVehicle::Velocity() const {
    if (Driven() && !track.Empty()) return track.At(Time::Now()).velocity;
    return body ? body->Velocity() : Vec3(0);
}

void VaelRemoteVehicle::PhysicsStep() {
    DVec3 at = Object().ExactPosition();
    if (!track.Empty() && Time::Unscaled() < heard + ParkedAfter) {
        // `Time::Now()` is the time of this physics step. A frame may have none, or several.
        PoseTrack::Pose pose = track.At(Time::Now());
        if (Distance(at, pose.position) <= Leap) return body->MoveTo(pose.position, pose.rotation);
        Object().SetPose(pose.position, pose.rotation); // `MoveTo` would run over anyone on the way there
        return VehicleStand::LetOut(*world, *body);
    }
    double left = Distance(at, parked);
    // Its owner may have called it back into a garage from just outside. Nobody drove it there, so it mustn't
    // run over anyone on the way.
    if (left > Far || (left > Leap && VaelGarage::InHall(parked))) {
        Object().SetPose(parked, parkedTurn);
        return VehicleStand::LetOut(*world, *body);
    }
    bool turned = std::abs(glm::dot(Object().Rotation(), parkedTurn)) < 0.999999f;
    if (left < There && !turned) return;
    float share = std::min(1.0f, Settling * Time::PhysicsDelta());
    if (left < 10 * There) share = 1;
    body->MoveTo(at + (parked - at) * double(share), Slerp(Object().Rotation(), parkedTurn, share));
}

void VaelRemoteVehicle::Update() {
    VehicleMotion& motion = Object().Get<VaelAuthoredVehicleView>()->motion;
    bool driven = Driven();
    float speed = Dot(Velocity(), Object().ForwardAxis());
    motion.velocity = driven ? Velocity() : Vec3(0);
    motion.throttle = driven ? Clamp(speed, -1.0f, 1.0f) : 0.0f;
    motion.speed = driven ? speed : 0;
    motion.steering = driven ? latest.steering : 0;
    motion.driven = driven;
    motion.cleaning = driven && latest.flags & VehicleState::Cleaning;
    motion.collecting = motion.cleaning ? HeardDust : 0;
    motion.boosting = driven && latest.flags & VehicleState::Boosting;
    motion.grounded = !driven || latest.flags & VehicleState::Grounded;
    motion.inAir = !motion.grounded;
    if (driven) motion.fill = float(latest.fill) / 255;
    Object().Get<VaelVehicleLights>()->Set(lit);
}
