#include "play/player/walker/WalkerMotion.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/player/walker/Carrier.h"
#include "play/player/walker/Ride.h"
#include "play/player/walker/VaelWalker.h"
#include "play/player/walker/WalkerSteps.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "rules/numbers/Layers.h"
#include "rules/places/MoonPlace.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldScores.h"

namespace {

// Units: metres, seconds, m/s and m/s²

// Ground is found with a ball that is cast down, beginning a little above the body's centre.
constexpr float ProbeLift = 0.05f, ProbeRadius = 0.34f;
// How far the ball is cast: farther on the ground, so that the player keeps to slopes.
constexpr float ProbeInAir = 0.88f, ProbeOnGround = 1.25f;
constexpr float RestDistance = 0.72f; // how far the ball gets when the player stands on level ground
constexpr float Rising = 0.1f;        // a player who rises no faster lands on any ground underfoot
// For this long after a jump, no ground counts.
constexpr float JumpGrace = 0.25f;
// `FliesOver` says whether a rising player passes over what their feet run into. They don't if they move
// along the ground more slowly than `Stopped`, or if a ray meets something, such as a slope. The ray is cast
// from their middle to where their feet, `FeetBelow` the middle, will be in `LookAhead` seconds.
constexpr float LookAhead = 0.4f, FeetBelow = 1.1f;
constexpr float Stopped = 3;
constexpr float GroundAcceleration = 24, AirAcceleration = 5;
constexpr float WeakestSnap = 0.5f, StrongestSnap = 4; // how fast the player is kept pressed to the ground
// The player rises onto a step at `StepSpeed`, and is led over its edge for `StepHold` seconds.
constexpr float StepSpeed = 5, StepHold = 0.2f;
constexpr float SoleGrip = 6; // m/s² at which a vehicle can carry along a player who stands on it
constexpr float BoostSeconds = 0.32f, BoostSpeed = 15, BoostAcceleration = 60, BoostLift = 2.2f;
constexpr float BoostRefillSeconds = 0.75f;
constexpr float CheckSeconds = 0.25f, FallDepth = 3, RescueHeight = 1.2f;
// Half the length of the body's core, and its radius. A player is stuck if something overlaps the core; mere
// touches don't reach that far.
constexpr float SpineHalf = 0.6f, SpineRadius = 0.04f;
constexpr float HangSpeed = 0.1f; // a player in the air who is slower is stuck in a gap
constexpr int WedgedChecks = 6;   // times a player must be found stuck before they are moved
// Metres from a stuck player at which the first try looks for a free place. Each later try looks this much
// farther away.
constexpr float OutOfGap = 1.5f;
// Places in the hall are tried on rings round a player in a wall: the gap between two rings, and the largest
// radius.
constexpr float RingGap = 0.25f, FarthestRing = 8;
constexpr int PlacesARing = 16;
constexpr float StepOut = 0.3f; // how far up the player may be moved: not onto furniture
constexpr float SunkFeet = 0.05f, SearchHeight = 400;
constexpr float FastFlight = 4, LeastFlightAcceleration = 40;

Vec3 AlongPlane(Vec3 velocity, Vec3 normal) {
    return Normalize(ProjectOnPlane(velocity, normal)) * Length(velocity);
}

/// Finds a way out for a player who is inside a station's wall: the walls are hollow, and a vehicle may push
/// somebody it ran over into one. Returns the nearest place with room in the hall; none if the player isn't
/// in a wall or no place is free.
std::optional<DVec3> OutOfWall(const VaelWalker& walker, DVec3 position) {
    auto around = [&](const VaelCollector* station) { return station->InWall(position); };
    if (std::ranges::none_of(FindAll<VaelCollector>(), around)) return {};
    MoonPlace here(position, walker.Heading());
    for (float away = RingGap; away < FarthestRing; away += RingGap) {
        for (int i = 0; i < PlacesARing; i++) {
            float turn = 2 * Pi * float(i) / PlacesARing;
            DVec3 spot = here.Offset(Vec3(std::sin(turn), 0, std::cos(turn)) * away);
            if (VaelCollectorInteriorGrade::Inside(spot) < 1) continue;
            auto there = VehicleStand::Standing(VehicleStand::Soles(*walker.world, walker.Object(), spot));
            if (there && Length(*there) < Length(position) + double(StepOut)) return there;
        }
    }
    return {};
}

} // namespace

bool WalkerMotion::Thrusting() const { return Time::Now() < boostUntil; }
bool WalkerMotion::Stepping() const { return grounded && Time::Now() < stepUntil; }

void WalkerMotion::Release(float seconds) {
    grounded = false;
    groundAfter = Time::Now() + double(seconds);
    nextCheck = Time::Now() + double(CheckSeconds); // at first, players hang in the air, but aren't stuck
    // Keeps the upward speed of a jump off a ladder or out of a vehicle.
    ownRise = std::max(Dot(walker.body->Velocity(), walker.up), 0.0f);
    lastPosition = walker.body->ExactPosition();
}

void WalkerMotion::Hold() {
    grounded = true;
    lastPosition = walker.body->ExactPosition();
}

void WalkerMotion::SetGravityBoots(bool on) {
    if (gravityBootsOn == on) return;
    gravityBootsOn = on;
    walker.GravityBootsChanged(on);
}

void WalkerMotion::Step() {
    Vec3 carriedBefore = std::exchange(carriedVelocity, Vec3(0));
    bool stood = grounded;
    Rescue();
    walker.FollowGround();
    if (walker.Flying()) return Fly();
    if (gravityBootsOn && !walker.OwnsGravityBoots()) SetGravityBoots(false);

    RayHit ground;
    bool found = FindGround(ground);
    UpdateGrounded(found ? &ground : nullptr);

    VaelWorld& world = *walker.world;
    float speed = world.settings.runSpeed * walker.equipmentSpeedMultiplier * walker.devSpeedMultiplier *
                  world.upgrades.MoveSpeedMultiplier(walker.UpgradePlayer());
    Vec3 wanted = walker.MoveDirection() * speed;
    if (grounded) {
        carriedVelocity = SurfaceVelocity(ground, carriedBefore, !stood);
        wanted = AlongPlane(wanted, ground.normal) + carriedVelocity;
    }
    RefillBoosts();
    bool& jump = walker.steering.jump;
    if (jump && !grounded && boostsLeft > 0 && !Thrusting()) StartBoost();
    walker.body->SetVelocity(grounded && !jump ? WalkingVelocity(wanted, ground) : AirVelocity(wanted));
    jump = false;
    CountDistance();
}

// Robots need a cast of their own, because they are on the layer that rays leave out.
bool WalkerMotion::FindGround(RayHit& ground) const {
    QueryShape ball =
        QueryShape::Sphere(walker.body->ExactPosition() + DVec3(walker.up * ProbeLift), ProbeRadius);
    float length = grounded ? ProbeOnGround : ProbeInAir;
    bool found = ShapeCast(ball, -walker.up, length, ground, {.layers = 1});
    RayHit robot;
    auto carries = [](const Collider& collider) { return collider.Object().InParents<Carrier>() != nullptr; };
    if (FindFirst<Carrier>() &&
        ShapeCast(ball, -walker.up, length, robot, {.layers = 1u << layer::NeverHit}, carries) &&
        (!found || robot.distance < ground.distance)) {
        ground = robot;
        return true;
    }
    return found;
}

/// The velocity that a player gets from what they stand on; `before` is the result of the previous step.
/// Kinematic bodies carry players without a `Carrier`. On a vehicle the soles' grip is limited, so hard turns
/// throw the player off.
Vec3 WalkerMotion::SurfaceVelocity(const RayHit& ground, Vec3 before, bool landed) const {
    const auto* carrier = ground.collider->Object().InParents<Carrier>();
    const Body* platform = ground.AttachedBody();
    if (carrier) return carrier->VelocityAt(ground.point);
    if (!platform) return Vec3(0);
    Vec3 there = platform->VelocityAt(ground.point);
    if (!ground.collider->Object().InParents<Ride>()) return platform->Kinematic() ? there : Vec3(0);
    if (landed)
        before = there * Clamp01(Dot(walker.body->Velocity(), there) / std::max(Dot(there, there), 1e-6f));
    return MoveTowards(before, there, SoleGrip * Time::Delta());
}

/// Whether a rising player will pass over what their feet touch, such as a boulder or a vehicle. On a slope
/// they won't, because the ground itself is in their way.
bool WalkerMotion::FliesOver() const {
    Vec3 level = ProjectOnPlane(walker.body->Velocity(), walker.up);
    if (Length(level) < Stopped) return false; // a slow player lands on top
    float rise = ownRise - walker.Gravity() * LookAhead / 2;
    Vec3 way = (level + walker.up * rise) * LookAhead - walker.up * FeetBelow;
    RayHit slope;
    return !RayCast(walker.body->ExactPosition(), way, Length(way), slope, {.layers = 1});
}

void WalkerMotion::UpdateGrounded(const RayHit* ground) {
    bool before = grounded;
    Vec3 velocity = walker.body->Velocity();
    // A player who lands on a slope and runs on uphill also rises, but along the ground, and so counts as
    // standing on it. With the jets on, they leave it.
    bool leaving = !before && ground && Dot(velocity, walker.up) > Rising &&
                   (Thrusting() || Dot(velocity, ground->normal) > Rising || FliesOver());
    bool onEdge = Stepping(); // a step's edge counts as ground, whatever its normal
    grounded = ground && !leaving && Time::Now() >= groundAfter &&
               (onEdge || Dot(ground->normal, walker.up) > Walkable);
    if (grounded && !before) {
        walker.Landed();
        nextCheck = 0; // so that players who jump again at once are seen standing, and aren't taken for stuck
    }
}

Vec3 WalkerMotion::WalkingVelocity(Vec3 wanted, const RayHit& ground) {
    float seconds = Time::Delta();
    float faster = GroundAcceleration * seconds;
    Vec3 along = MoveTowards(ProjectOnPlane(walker.body->Velocity(), ground.normal), wanted, faster);
    ownRise = std::max(Dot(along, walker.up), 0.0f);

    Vec3 level = ProjectOnPlane(wanted, walker.up);
    float rise = FindStep(*walker.Object().Get<CapsuleCollider>(), walker.up, level, seconds);
    if (rise > 0) stepUntil = Time::Now() + double(StepHold);
    if (Time::Now() < stepUntil) {
        pace = MoveTowards(pace, Length(level), faster);
        return Normalize(level) * pace + walker.up * std::min(rise / seconds, StepSpeed);
    }
    pace = Length(along);
    return along -
           ground.normal * Clamp((ground.distance - RestDistance) / seconds, WeakestSnap, StrongestSnap);
}

Vec3 WalkerMotion::AirVelocity(Vec3 wanted) {
    float seconds = Time::Delta();
    Vec3 velocity = walker.body->Velocity();
    Vec3 level = MoveTowards(ProjectOnPlane(velocity, walker.up), ProjectOnPlane(wanted, walker.up),
                             (grounded ? GroundAcceleration : AirAcceleration) * seconds);
    // Only the player's own upward speed counts: bumps against edges would throw them metres high in this
    // gravity.
    float rising = std::min(Dot(velocity, walker.up), ownRise);
    if (walker.steering.jump && grounded) {
        const VaelWorld& world = *walker.world;
        float height = world.settings.jumpHeight * world.upgrades.JumpMultiplier(walker.UpgradePlayer());
        rising = std::sqrt(2 * walker.Gravity() * height) + std::max(Dot(carriedVelocity, walker.up), 0.0f);
        grounded = false;
        groundAfter = Time::Now() + double(JumpGrace);
        walker.Jumped();
    }
    if (Thrusting()) {
        float speed = std::max(Dot(level, boostDirection), BoostSpeed);
        level = MoveTowards(level, boostDirection * speed, BoostAcceleration * seconds);
        rising = std::max(rising, BoostLift);
    }
    rising -= walker.Gravity() * seconds;
    ownRise = std::max(rising, 0.0f);
    return level + walker.up * rising;
}

void WalkerMotion::RefillBoosts() {
    int most = walker.JetpackBoosts();
    boostsLeft = std::min(boostsLeft, most);
    refill = grounded && boostsLeft < most ? refill + Time::Delta() : 0;
    if (refill < BoostRefillSeconds) return;
    boostsLeft++;
    refill = 0;
}

void WalkerMotion::StartBoost() {
    Vec3 steered = walker.MoveDirection();
    boostDirection =
        Normalize(ProjectOnPlane(LengthSquared(steered) > 0.09f ? steered : walker.heading, walker.up));
    walker.steering.jump = false;
    boostsLeft--;
    boostUntil = Time::Now() + double(BoostSeconds);
    if (auto* audio = walker.Object().Get<VaelPlayerAudio>()) audio->PlayEffect(VaelSound::JetpackBurst);
    walker.Boosted();
}

void WalkerMotion::CountDistance() {
    DVec3 position = walker.body->ExactPosition();
    float metres = Length(ProjectOnPlane(Vec3(position - lastPosition), walker.up));
    lastPosition = position;
    walker.world->scores.AddDistance(walker.UpgradePlayer(), double(metres));
}

/// Frees a player who is stuck: the ground's collision may have been replaced under them, a crewmate may have
/// built a machine where the player had left the game, or the player may have fallen into a gap that is too
/// narrow to stand and jump in.
void WalkerMotion::Rescue() {
    if (Time::Now() < nextCheck || walker.Flying()) return;
    nextCheck = Time::Now() + double(CheckSeconds);
    DVec3 position = walker.body->ExactPosition();
    Vec3 up = walker.UpAt(position), normal;
    DVec3 ground(walker.world->ground.Bedrock(up, normal)), spine(up * SpineHalf);
    if (Length(position) < Length(ground) - double(FallDepth))
        return walker.Teleport(ground + DVec3(up * RescueHeight), false);
    if (auto free = OutOfWall(walker, position)) return walker.Teleport(*free, false);
    bool inside =
        Overlaps(QueryShape::Capsule(position - spine, position + spine, SpineRadius), {.layers = 1});
    bool hangs = !grounded && Length(walker.body->Velocity()) < HangSpeed;
    if (inside || hangs)
        wedged++;
    else if (grounded)
        wedged = 0;
    else
        return; // the player may only be falling back into the gap
    if (wedged < WedgedChecks) return;
    float reach = OutOfGap * float(wedged - WedgedChecks + 1); // farther away at each try
    walker.Teleport(VehicleStand::Beside(*walker.world, walker.Object(), reach, walker.heading), false);
}

void WalkerMotion::Unstick() {
    const auto& capsule = *walker.Object().Get<CapsuleCollider>();
    DVec3 centre = walker.world->Object().ExactPosition(), position = walker.Object().ExactPosition();
    Vec3 up = walker.up;
    DVec3 straight(up * (capsule.Height() / 2 - capsule.Radius()));
    bool stuck =
        Overlaps(QueryShape::Capsule(position - straight, position + straight, capsule.Radius() * 0.9f));
    Vec3 normal;
    double ground = double(Length(walker.world->ground.Bedrock(up, normal))),
           half = double(capsule.Height() / 2);
    if (!stuck && Length(position - centre) - half >= ground - SunkFeet) return;

    std::array<RayHit, 32> hits;
    int count = RayCastAll(position + DVec3(up * SearchHeight), -up, 2 * SearchHeight, hits);
    for (const RayHit& hit : std::span(hits).first(size_t(count)))
        ground = std::max(ground, Length(DVec3(hit.point) - centre));
    walker.Teleport(centre + DVec3(up) * (ground + half + SunkFeet), false);
}

void WalkerMotion::Fly() {
    const auto& steering = walker.steering;
    Vec3 up = walker.up, ahead = walker.heading;
    if (walker.View() == WalkerView::FirstPerson)
        ahead = AxisTurn(Cross(up, ahead), walker.LookPitch()) * ahead;
    Vec3 target = ahead * steering.move.y + Cross(up, walker.heading) * steering.move.x + up * steering.rise;
    target *= walker.flySpeed * (steering.fast ? FastFlight : 1);
    float acceleration = std::max(FastFlight * Length(target), LeastFlightAcceleration);
    walker.body->SetVelocity(MoveTowards(walker.body->Velocity(), target, acceleration * Time::Delta()));
    Release();
    walker.steering.jump = false;
}
