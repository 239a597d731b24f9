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

// Metres
constexpr float Near = 10, BodyRadius = 0.45f, HalfStraight = 0.5f, Slack = 0.1f;
constexpr float Soles = 0.95f, StepsOver = 0.25f; // below the player's middle; what is lower carries them
constexpr float ToldWithin = 15;
constexpr float Clear = 2;          // of its body: farther away, the player has got out
constexpr double PushSeconds = 0.5; // for which a vehicle rolls after a player ran against it
constexpr float OnVehicle = 0.4f;   // above the ground under its wheels: anybody there may ride along
constexpr float OverBumps = 2;      // below the middle of one who rides along

std::string NameOf(int row) {
    const auto* spec = VaelPrototypeCatalog::Vehicle(row);
    return VaelLoc::Lower(VaelLoc::T(std::string_view(spec ? spec->name : VaelLoc::N("vehicle"))));
}

/// A crewmate's vehicle has hit this player.
struct RunOver {
    static constexpr CrewKind Kind{CrewMessage::RunOver, Way::Crew};
    uint8_t vehicle = 0; ///< its row
    template <class V> void Visit(V& v) { v(vehicle); }
};

/// Only for a vehicle near the player that the crewmate's machine runs, driven or not.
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
        // Of the triggers, only wheels strike, which also have a ball: others are just there to be looked at.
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
    if (Object().Get<Ride>()->Flipping()) return; // it pushes aside whoever turns it back onto its wheels
    bool moving = Length(Velocity()) >= SlowestHit;
    MeetOwnPlayer(moving);
    if (Object().Get<VaelPrototypeVehicle>()) MeetCrewmates(moving);
}

/// A player who runs against a standing vehicle stays on their feet, even while it gives way to them.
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
    Vec3 way(Object().ExactPosition() - middle); // whoever moves faster towards the other pushes
    if (!moving || (pushed && Dot(velocity + Velocity(), way) > 0)) pushedUntil = Time::Now() + PushSeconds;
    if (!moving || pushed) return;
    std::string by = ride.Label();
    if (Object().Get<VaelPrototypeVehicle>()) by = VaelLoc::F("your own {0}", NameOf(ride.Row()));
    if (by.empty()) by = VaelLoc::F("a crewmate's {0}", NameOf(ride.Row()));
    VaelRunOver::Of(player->Object())
        .Knock(by, VaelRunOver::Launch(player->Up(), Velocity(), Object().ExactPosition(), middle));
}

/// Somebody who has just got out is still beside the vehicle when it rolls on or starts. Until they are clear
/// of it, it only bumps into them.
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

/// Crewmates dodge at their own machines; here the vehicle passes through them.
void VaelVehicleRunOver::PassThrough(VaelRemotePlayer& crewmate) {
    Collider* solid = crewmate.Solid();
    if (!solid || std::ranges::any_of(passing, [&](auto& one) { return one == solid; })) return;
    std::erase_if(passing, [](auto& one) { return !one; });
    passing.emplace_back(solid);
    for (Collider* part : Object().Get<Body>()->Colliders()) Collider::Ignore(*part, *solid);
}

/// Somebody who stands in or on the vehicle is thrown about when it turns hard, but not run over.
bool VaelVehicleRunOver::Carries(DVec3 middle, Vec3 up) const {
    RayHit below;
    return RayCast(middle, -up, OverBumps, below, {.layers = 1}) &&
           below.collider->Object().IsUnder(Object());
}

/// News of crewmates is always a little old: when the vehicle starts, those who ride along seem to stay
/// behind. Their own machine knows better.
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
