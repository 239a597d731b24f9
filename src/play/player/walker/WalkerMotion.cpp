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

// Metres, seconds, m/s and m/s²
constexpr float ProbeLift = 0.05f, ProbeRadius = 0.34f; // of the ball that feels for ground under the middle
constexpr float ProbeInAir = 0.88f, ProbeOnGround = 1.25f; // longer, so that the player keeps to slopes
constexpr float RestDistance = 0.72f;                      // of the ball when the player stands
constexpr float Rising = 0.1f;                             // rising faster than this, nobody lands
constexpr float JumpGrace = 0.25f;
constexpr float LookAhead = 0.4f, FeetBelow = 1.1f; // for a slope that ends a jump; a little below the feet
constexpr float Stopped = 3;                        // m/s; slower, they don't fly over what their feet brush
constexpr float GroundAcceleration = 24, AirAcceleration = 5;
constexpr float WeakestSnap = 0.5f, StrongestSnap = 4; // towards the ground
constexpr float StepSpeed = 5, StepHold = 0.2f;
constexpr float SoleGrip = 6; // m/s² by which a vehicle can take the player along
constexpr float BoostSeconds = 0.32f, BoostSpeed = 15, BoostAcceleration = 60, BoostLift = 2.2f;
constexpr float BoostRefillSeconds = 0.75f;
constexpr float CheckSeconds = 0.25f, FallDepth = 3, RescueHeight = 1.2f;
constexpr float SpineHalf = 0.6f, SpineRadius = 0.04f; // the player's core, which mere touches don't reach
constexpr float HangSpeed = 0.1f;                      // slower with no ground underfoot: stuck in a gap
constexpr int WedgedChecks = 6;                        // after which they won't get out without help
constexpr float OutOfGap = 1.5f;
constexpr float RingGap = 0.25f, FarthestRing = 8; // round a player in a wall, to find room in the hall
constexpr int PlacesARing = 16;
constexpr float StepOut = 0.3f; // upwards: not onto furniture
constexpr float SunkFeet = 0.05f, SearchHeight = 400;
constexpr float FastFlight = 4, LeastFlightAcceleration = 40;

Vec3 AlongPlane(Vec3 velocity, Vec3 normal) {
    return Normalize(ProjectOnPlane(velocity, normal)) * Length(velocity);
}

/// Stations' walls are hollow, and a vehicle may press somebody it ran over into one. Returns the nearest
/// place with room in the hall; none for a player who isn't in a wall.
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
    ownRise = std::max(Dot(walker.body->Velocity(), walker.up), 0.0f); // from a ladder or a launcher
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

// Robots are on the layer that rays leave out, because nobody aims at them.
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

/// The velocity of whatever the player stands on. Kinematic bodies carry players without a `Carrier`. On a
/// vehicle, soles grip only so well: hard turns throw the player off.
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

/// Whether a rising player will soon be above what their feet brush, such as a boulder or a vehicle. On a
/// slope the ground is in their way.
bool WalkerMotion::FliesOver() const {
    Vec3 level = ProjectOnPlane(walker.body->Velocity(), walker.up);
    if (Length(level) < Stopped) return false; // they get on top and run on
    float rise = ownRise - walker.Gravity() * LookAhead / 2;
    Vec3 way = (level + walker.up * rise) * LookAhead - walker.up * FeetBelow;
    RayHit slope;
    return !RayCast(walker.body->ExactPosition(), way, Length(way), slope, {.layers = 1});
}

void WalkerMotion::UpdateGrounded(const RayHit* ground) {
    bool before = grounded;
    Vec3 velocity = walker.body->Velocity();
    // A player who lands on a slope and runs on uphill also rises, but along the ground. Jets keep them off
    // it.
    bool leaving = !before && ground && Dot(velocity, walker.up) > Rising &&
                   (Thrusting() || Dot(velocity, ground->normal) > Rising || FliesOver());
    bool onEdge = Stepping(); // whose normal may point anywhere
    grounded = ground && !leaving && Time::Now() >= groundAfter &&
               (onEdge || Dot(ground->normal, walker.up) > Walkable);
    if (grounded && !before) walker.Landed();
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
    // Edges and steps would throw the player metres high in this gravity.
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

/// Frees a player who is stuck: the ground's collision may have been swapped under them, a crew may have put
/// a machine where they stood when they left, or they may have fallen into a gap too narrow to stand and jump
/// in.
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
        return; // they may only be falling back into it
    if (wedged < WedgedChecks) return;
    float reach = OutOfGap * float(wedged - WedgedChecks + 1); // farther away with each try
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
