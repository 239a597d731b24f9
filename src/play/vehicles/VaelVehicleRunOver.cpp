#include "play/vehicles/VaelVehicleRunOver.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/SphereCollider.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/LocalPlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/VaelRunOver.h"
#include "rules/places/MoonPlace.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

// Metres. A vehicle can't hit a player who is farther away than `Near`. A player's body counts as a capsule
// with the radius `BodyRadius`, whose straight part is twice `HalfStraight` long. `Slack` is a gap that still
// counts as a touch.
constexpr float Near = 10, BodyRadius = 0.45f, HalfStraight = 0.5f, Slack = 0.1f;
// Metres from the middle of the player's body down to the soles, and how high above the soles a thing may be
// to be stepped over
constexpr float Soles = 0.95f, StepsOver = 0.25f;
// Metres; a crewmate's vehicle farther away can't have hit this computer's player
constexpr float ToldWithin = 15;
// A player this many metres from the vehicle's body no longer counts as getting out
constexpr float Clear = 2;
// After running against a vehicle, a player counts as pushing it for so long
constexpr double PushSeconds = 0.5;
// A crewmate whose soles are more than this many metres above the ground under the wheels may be riding on
// the vehicle
constexpr float OnVehicle = 0.4f;
// How many metres below the middle of a player's body to look for the vehicle that carries them
constexpr float OverBumps = 2;

std::string NameOf(int row) {
    const auto* spec = VaelPrototypeCatalog::Vehicle(row);
    return VaelLoc::Lower(VaelLoc::T(std::string_view(spec ? spec->name : VaelLoc::N("vehicle"))));
}

/// The message that a crewmate's vehicle has hit the player who receives it.
struct RunOver {
    static constexpr CrewKind Kind{CrewMessage::RunOver, Way::Crew};
    uint8_t vehicle = 0; ///< its row in `VaelPrototypeCatalog::Vehicles`
    template <class V> void Visit(V& v) { v(vehicle); }
};

/// Knocks this computer's player over if a vehicle that the sender's computer runs is near, driven or not.
/// Spares them if they sit in the nearest one, or have just got out of it.
void FallFor(const VaelWorld& world, const RunOver& told, const WorldCrew::From& from) {
    VaelWalker* player = LocalPlayer();
    if (!player || !VaelPrototypeCatalog::Vehicle(told.vehicle)) return;
    DVec3 here = player->Object().ExactPosition();
    std::optional<Vec3> launch;
    double nearest = ToldWithin;
    ForEachRunning<VaelVehicleRunOver>([&](VaelVehicleRunOver& vehicle) {
        const SceneObject& object = vehicle.Object();
        double distance = Distance(object.ExactPosition(), here);
        const VaelOwnedVehicle* known = world.vehicles.Find(object.Get<Ride>()->Storage());
        if (!known || known->holder != from.player || distance >= nearest) return;
        nearest = distance;
        if (VaelRunOver::Of(player->Object()).left == object.Get<Ride>()->Storage()) return launch.reset();
        launch =
            VaelRunOver::Launch(player->Up(), object.Get<Ride>()->Velocity(), object.ExactPosition(), here);
    });
    if (!launch) return;
    std::string driver;
    ForEachRunning<VaelRemotePlayer>([&](VaelRemotePlayer& crewmate) {
        if (Machine{crewmate.NetId()} == from.machine) driver = crewmate.DisplayName();
    });
    VaelRunOver::Of(player->Object())
        .Knock(driver.empty() ? VaelLoc::F("a crewmate's {0}", NameOf(told.vehicle))
                              : VaelLoc::F("{0}'s {1}", driver, NameOf(told.vehicle)),
               *launch);
}

} // namespace

void VaelVehicleRunOver::Listen(VaelWorld& world) {
    world.crew.Hears<RunOver>([&world](auto& from, auto& told) { FallFor(world, told, from); });
}

Vec3 VaelVehicleRunOver::Velocity() const { return Object().Get<Ride>()->Velocity(); }

bool VaelVehicleRunOver::Strikes(DVec3 middle, Vec3 velocity) const {
    const Body& body = *Object().Get<Body>();
    float speed = Length(Velocity() - velocity);
    if (speed < SlowestHit || Distance(middle, Object().ExactPosition()) > double(Near)) return false;
    Vec3 up = MoonPlace::UpAt(middle);
    float reach = BodyRadius + Slack + 2 * speed * Time::PhysicsDelta();
    for (Collider* part : body.Colliders()) {
        // A vehicle's triggers let players aim at it. Only a wheel's trigger also strikes, since it covers
        // the whole wheel. It is recognised by the sphere on the same object.
        if (part->Trigger() && !part->Object().Get<SphereCollider>()) continue;
        for (float height : {-HalfStraight, 0.0f, HalfStraight}) {
            DVec3 sample = middle + DVec3(up * height);
            Vec3 away = part->ClosestPoint(sample) - Vec3(sample);
            if (Length(away) < reach && Dot(away, up) + height > StepsOver - Soles) return true;
        }
    }
    return false;
}

void VaelVehicleRunOver::PhysicsStep() {
    if (!Object().Get<Body>()) return;
    // While players flip it back onto its wheels, it only pushes them aside.
    if (Object().Get<Ride>()->Flipping()) return;
    bool moving = Length(Velocity()) >= SlowestHit;
    MeetOwnPlayer(moving);
    if (Object().Get<VaelPrototypeVehicle>()) MeetCrewmates(moving);
}

/// Knocks this computer's player over if the vehicle hits them. A player who runs against a standing vehicle
/// stays on their feet, even while it rolls on from the push.
void VaelVehicleRunOver::MeetOwnPlayer(bool moving) {
    VaelWalker* player = LocalPlayer();
    if (!player) return;
    const auto& ride = *Object().Get<Ride>();
    if (player->Ridden() == &ride) VaelRunOver::Of(player->Object()).left = ride.Storage();
    if (player->Mounted() || VaelRunOver::IsFlat(player->Object()) || Spares(player->Object())) return;
    DVec3 middle = player->Object().ExactPosition();
    Vec3 velocity = player->Object().Get<Body>()->Velocity();
    if (!Strikes(middle, velocity) || Carries(middle, player->Up())) return;
    bool pushed = Time::Now() < pushedUntil;
    // The player pushes if they move faster towards the vehicle than it moves towards them.
    Vec3 way(Object().ExactPosition() - middle);
    if (!moving || (pushed && Dot(velocity + Velocity(), way) > 0)) pushedUntil = Time::Now() + PushSeconds;
    if (!moving || pushed) return;
    std::string by = ride.Label();
    if (Object().Get<VaelPrototypeVehicle>()) by = VaelLoc::F("your own {0}", NameOf(ride.Row()));
    if (by.empty()) by = VaelLoc::F("a crewmate's {0}", NameOf(ride.Row()));
    VaelRunOver::Of(player->Object())
        .Knock(by, VaelRunOver::Launch(player->Up(), Velocity(), Object().ExactPosition(), middle));
}

/// Whether the vehicle spares a player who has just got out, and is still beside it when it rolls on or
/// starts. Until they are clear of it, it only bumps into them.
bool VaelVehicleRunOver::Spares(SceneObject& astronaut) const {
    StorageId& left = VaelRunOver::Of(astronaut).left;
    if (!left || left != Object().Get<Ride>()->Storage()) return false;
    DVec3 middle = astronaut.ExactPosition();
    bool beside = std::ranges::any_of(Object().Get<Body>()->Colliders(), [&](Collider* part) {
        return Distance(part->ClosestPoint(middle), Vec3(middle)) < Clear;
    });
    if (!beside) left = {};
    return beside;
}

/// Lets the vehicle pass through a crewmate, whose own computer moves them out of its way.
void VaelVehicleRunOver::PassThrough(VaelRemotePlayer& crewmate) {
    Collider* solid = crewmate.Solid();
    if (!solid || std::ranges::any_of(passing, [&](auto& one) { return one == solid; })) return;
    std::erase_if(passing, [](auto& one) { return !one; });
    passing.emplace_back(solid);
    for (Collider* part : Object().Get<Body>()->Colliders()) Collider::Ignore(*part, *solid);
}

/// Whether a player stands in or on the vehicle. Hard turns throw them about, but the vehicle can't run them
/// over.
bool VaelVehicleRunOver::Carries(DVec3 middle, Vec3 up) const {
    RayHit below;
    return RayCast(middle, -up, OverBumps, below, {.layers = 1}) &&
           below.collider->Object().IsUnder(Object());
}

/// Whether a crewmate may be riding on the vehicle. Their reported place is always a little old: when the
/// vehicle starts, they seem to stay behind and be hit. So their own computer decides.
bool VaelVehicleRunOver::MayCarry(DVec3 middle) const {
    DVec3 soles = middle - DVec3(MoonPlace::UpAt(middle) * Soles);
    return Object().PointToLocal(Vec3(soles)).y > OnVehicle;
}

void VaelVehicleRunOver::MeetCrewmates(bool moving) {
    const auto& vehicle = *Object().Get<VaelPrototypeVehicle>();
    ForEachRunning<VaelRemotePlayer>([&](VaelRemotePlayer& crewmate) {
        DVec3 middle = crewmate.Object().ExactPosition();
        if (Distance(middle, Object().ExactPosition()) > double(Near)) return;
        PassThrough(crewmate);
        if (!moving) return;
        auto& fall = VaelRunOver::Of(crewmate.Object());
        if (crewmate.Latest().flags & CrewPose::Mounted || fall.Flat() || fall.JustUp()) return;
        if (Spares(crewmate.Object()) || MayCarry(middle) || !Strikes(middle, crewmate.Latest().velocity))
            return;
        fall.Predict(
            VaelRunOver::Launch(MoonPlace::UpAt(middle), Velocity(), Object().ExactPosition(), middle));
        vehicle.World()->crew.SendTo(Machine{crewmate.NetId()}, RunOver{uint8_t(vehicle.Row())});
        VaelWalker* player = LocalPlayer();
        auto* prompts = player ? player->Object().Get<Prompts>() : nullptr;
        if (!prompts) return;
        std::string name = crewmate.DisplayName();
        prompts->Notice(vehicle.IsDriven()
                            ? VaelLoc::F("You sent {0} flying!", name)
                            : VaelLoc::F("Your {0} sent {1} flying!", NameOf(vehicle.Row()), name),
                        4);
    });
}
