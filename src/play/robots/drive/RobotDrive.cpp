#include "play/robots/drive/RobotDrive.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/robots/VaelRobotVacuum.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/ground/WorldGround.h"
#include "world/robots/RobotSite.h"

namespace {

// Metres, m/s, seconds and degrees. A robot has arrived `Arrived` before its goal. On the way there, it
// drives at most `Creep` faster than it could still brake in time.
constexpr float Arrived = 0.3f, Creep = 0.05f;
constexpr float SharpestTurn = 50; // while it has to turn farther than this, it brakes
constexpr float Aligned = 2;
// For reversing: the same as `Arrived` and `Creep`, and the rate per second at which it corrects its distance
// to the side
constexpr float ReverseArrived = 0.04f, ReverseCreep = 0.03f, SideShare = 2;
constexpr float Sees = 20;
// Beyond these differences in height it ignores other robots, and everything else that moves
constexpr float RobotsApart = 0.6f, OthersApart = 2;
constexpr float DetourTurn = 55, DetourLook = 1.5f, AheadLook = 0.6f;
constexpr double DetourSeconds = 1.6;
constexpr float StopGap = 0.3f;     // it stops if something ahead that moves is nearer than this
constexpr float RampNormal = 0.55f; // cosine; anything steeper is a wall
// How far out the ground under it is measured, as a share of the way from its middle to its edge.
constexpr float ProbeShare = 0.8f;
constexpr float NormalShare = 0.35f; // by which it tilts to the ground in each step
constexpr float SlowestRise = 0.3f;  // m/s at which it may always rise and sink
constexpr float CrawlShare = 0.3f;   // least share of its speed beside something that isn't in its way

} // namespace

RobotDrive::RobotDrive(const VaelWorld& world, const VaelRobotVacuum& body, const RobotHome& home,
                       const RobotSite& site)
    : world(world), body(body), home(home), site(site) {
    Park();
}

void RobotDrive::Park() {
    position = DVec3(home.DockPoint());
    heading = home.Ahead();
    normal = home.Up();
    speed = 0;
    blocker.held = false;
}

Quat RobotDrive::Rotation() const { return Look(ProjectOnPlane(heading, normal), normal); }

void RobotDrive::Sense(std::span<const RobotMover> all, bool isSolid) {
    solid = isSolid;
    movers.clear();
    Vec3 here = Position();
    float high = Length(here);
    for (const RobotMover& mover : all) {
        if (mover.robot == &body || LengthSquared(mover.position - here) > Sees * Sees) continue;
        // Anybody standing on it, or on a floor above it, isn't in its way.
        bool rides = Away(mover.position) < body.Radius();
        // Players may stand on its deck. On the big sweeper that is its pads, which follow the ground.
        if (rides) {
            float floor = body.underside > 0 ? Length(site.Ground(mover.position)) : high;
            rides = mover.low > floor + body.Deck() - 0.12f;
        }
        if (!mover.robot && (rides || mover.low > high + body.bodyHeight + 0.3f)) continue;
        movers.push_back(mover);
    }
}

// Driving

bool RobotDrive::Drive(Vec3 target, float mostSpeed, float seconds, Steer steer, float beyond) {
    Vec3 way = Level(target - Position());
    float left = Length(way);
    if (left < Arrived) {
        if (beyond <= 0) speed = 0;
        blocker.held = false;
        return true;
    }
    Vec3 wanted = way / left;
    if (steer == Steer::Round) wanted = Detour(wanted);
    float free = Traffic(steer, wanted);
    float angle = TurnTowards(wanted, seconds);
    float straight = std::abs(angle) <= SharpestTurn ? std::cos(angle * DegreesToRadians) : 0;
    float fastest = std::min(free * straight * straight * mostSpeed,
                             std::sqrt(2 * body.acceleration * (left + beyond)) + Creep);
    speed = blocker.held ? 0 : MoveTowards(speed, fastest, body.acceleration * seconds);
    Move(heading * (speed * seconds), seconds);
    return false;
}

/// Returns a direction that leads round obstacles. It is measured from the wanted direction, not from where
/// the robot faces, or each turn would lead to another detour.
Vec3 RobotDrive::Detour(Vec3 wanted) {
    double now = Time::Now();
    float near = body.halfLength + AheadLook + speed;
    if (now < detourUntil && !Blocked(detour, near)) return detour;
    if (!Blocked(wanted, near)) return wanted;
    Vec3 up = Up(), left = AxisTurn(up, -DetourTurn) * wanted, right = AxisTurn(up, DetourTurn) * wanted;
    float far = body.halfLength + DetourLook;
    bool noLeft = Blocked(left, far), noRight = Blocked(right, far);
    if (noLeft && noRight)
        detour = AxisTurn(up, 90) * wanted;
    else if (noLeft != noRight)
        detour = noLeft ? right : left;
    else
        detour = Dot(right, heading) > Dot(left, heading) ? right : left;
    detourUntil = now + DetourSeconds;
    return detour;
}

bool RobotDrive::Turn(Vec3 direction, float seconds) {
    Vec3 wanted = Normalize(Level(direction));
    if (wanted == Vec3(0)) return true;
    speed = 0;
    float angle = TurnTowards(wanted, seconds);
    Move(Vec3(0), seconds);
    return std::abs(angle) < Aligned;
}

/// Returns the degrees that it had to turn before this step.
float RobotDrive::TurnTowards(Vec3 wanted, float seconds) {
    Vec3 up = Up();
    heading = Normalize(Level(heading));
    float angle = SignedAngle(heading, wanted, up), most = body.turnRate * seconds;
    heading = AxisTurn(up, Clamp(angle, -most, most)) * heading;
    return angle;
}

bool RobotDrive::Reverse(Vec3 target, float mostSpeed, float seconds) {
    Vec3 way = Level(target - Position());
    float behind = -Dot(way, heading);
    if (behind <= 0 || Length(way) < ReverseArrived) return true;
    float limit = std::min(mostSpeed, std::sqrt(2 * body.acceleration * behind) + ReverseCreep);
    speed = MoveTowards(speed, limit, body.acceleration * seconds);
    Vec3 aside = Level(way + heading * behind);
    Move(aside * std::min(SideShare * seconds, 1.0f) - heading * std::min(speed * seconds, behind), seconds);
    return false;
}

// What is in the way

/// Whether a collider is an obstacle. The ground and things that move aren't, nor are structures that the
/// robot may drive onto or through.
bool RobotDrive::Stands(const Collider& collider) const {
    if (collider.AttachedBody() || world.ground.IsTerrainCollider(collider)) return false;
    StructureId structure = StructureMark::Of(collider.Object());
    return !structure || !(site.Yields(structure) || (docking && structure == home.id));
}

bool RobotDrive::Blocked(Vec3 direction, float metres) const {
    if (!solid) return false;
    // On a slope the robot looks along the ground, or it would take belts for too low.
    Vec3 up = Up(), ahead = Normalize(ProjectOnPlane(direction, normal)), side = Cross(normal, ahead);
    float radius = Clamp((body.bodyHeight - 0.04f) / 2, 0.08f, 0.35f);
    DVec3 centre = position + DVec3(normal * (radius + 0.08f)),
          half = DVec3(side * std::max(body.halfWidth - radius, 0.0f));
    RayHit hits[16];
    int count = ShapeCastAll(QueryShape::Capsule(centre - half, centre + half, radius), ahead, metres, hits,
                             {}, [this](const Collider& collider) { return Stands(collider); });
    for (const RayHit& hit : std::span(hits, size_t(count))) {
        if (hit.distance > 0 && Dot(up, hit.normal) <= RampNormal) return true;
    }
    return false;
}

bool RobotDrive::Concerns(const RobotMover& mover) const {
    float height = std::abs(Dot(Up(), mover.position - Position()));
    return height <= (mover.robot ? RobotsApart : OthersApart);
}

const RobotMover* RobotDrive::WhoIsAt(Vec3 point) const {
    auto found = std::ranges::find_if(movers, [&](const RobotMover& mover) {
        return Concerns(mover) &&
               Length(Level(mover.position - point)) < body.Radius() + mover.radius + StopGap;
    });
    return found == movers.end() ? nullptr : &*found;
}

/// Returns what share of its speed the robot may use, given what moves near it. May change `wanted` to lead
/// round that.
float RobotDrive::Traffic(Steer steer, Vec3& wanted) {
    Vec3 up = Up(), steered = wanted;
    float look = speed * 1.5f + 0.8f, factor = 1, closest = 0;
    bool stopped = false;
    for (const RobotMover& mover : movers) {
        if (!Concerns(mover)) continue;
        Vec3 way = Level(mover.position - Position());
        float away = Length(way), gap = away - body.Radius() - mover.radius;
        if (away < 0.001f || gap > look) continue;
        Vec3 there = way / away;
        float facing = std::max(Dot(there, heading), Dot(there, wanted));
        if (facing < 0.3f) continue;
        bool ahead = facing > 0.75f;
        // If the robot steers round things, only what is in front of it slows it down. What is merely towards
        // its goal doesn't, but stops it at `StopGap`.
        float meets = steer == Steer::Round ? Dot(there, heading) : facing;
        if (meets > 0.3f)
            factor = std::min(factor, std::max(Clamp01((gap - 0.1f) / look), meets > 0.75f ? 0 : CrawlShare));
        if (gap < StopGap && ahead) {
            blocker.at = mover.position;
            blocker.radius = mover.radius;
            stopped = true;
        }
        float close = 1 - Clamp01(gap / look);
        bool onWay = Dot(there, wanted) > 0.3f; // otherwise the robot turns away from it already
        if (steer != Steer::Round || close <= closest || !onWay) continue;
        float turn = close * 55 + 25;
        bool right = Dot(up, Cross(wanted, there)) > 0;
        steered = AxisTurn(up, right ? -turn : turn) * wanted;
        closest = close;
    }
    wanted = steered;
    if (stopped && !blocker.held) blocker.since = Time::Now();
    blocker.held = stopped;
    return stopped ? 0 : factor;
}

// Its position

void RobotDrive::Move(Vec3 step, float seconds) {
    Settle(Clear(Separate(Position() + step)) - Position(), seconds);
}

/// Moves a point clear of whatever moves about.
Vec3 RobotDrive::Separate(Vec3 point) const {
    for (const RobotMover& mover : movers) {
        if ((body.immovable && !mover.immovable) || !Concerns(mover)) continue;
        Vec3 way = Level(point - mover.position);
        float away = Length(way), need = mover.radius + body.Radius();
        if (away >= need) continue;
        Vec3 out = away > 1e-4f ? way / away : Normalize(Cross(Up(), heading));
        point += out * (need - away);
    }
    return point;
}

/// Moves a point clear of obstacles.
Vec3 RobotDrive::Clear(Vec3 point) const {
    const Collider* own = body.Solid();
    if (!solid || !own) return point;
    Vec3 up = Up();
    Quat turn = Rotation();
    Collider* near[16];
    float middle = body.bodyHeight / 2;
    int count = Overlap(QueryShape::Sphere(DVec3(point + up * middle), middle + body.Radius() + 0.05f), near,
                        {}, [this](const Collider& collider) { return Stands(collider); });
    for (const Collider* other : std::span(near, size_t(count))) {
        Vec3 direction;
        float depth;
        if (!own->Penetrates(DVec3(point), turn, *other, direction, depth)) continue;
        Vec3 level = Level(direction);
        float share = Length(level);
        // The point is only moved along the ground, or the robot would be lifted onto the obstacle. If the
        // way out is mostly upwards, even that would move it too far, so it stays.
        if (share >= 0.5f) point += level / share * (depth / share);
    }
    return point;
}

Vec3 RobotDrive::Ground(Vec3 point) const {
    if (auto plate = home.PlateAt(point)) return *plate;
    return site.Ground(point);
}

/// Sets the robot onto the ground, tilted as the ground is. Over edges it rises and sinks no faster than it
/// drives, or than 0.3 m/s if it drives more slowly.
void RobotDrive::Settle(Vec3 step, float seconds) {
    double before = Length(position);
    DVec3 there = position + DVec3(step);
    Vec3 point(there), up = Normalize(point), ahead = Normalize(ProjectOnPlane(heading, up)),
                       side = Cross(up, ahead);
    Vec3 along = ahead * (ProbeShare * body.halfLength), across = side * (ProbeShare * body.halfWidth);
    Vec3 ground = Ground(point), front = Ground(point + along), back = Ground(point - along),
         left = Ground(point - across), right = Ground(point + across);
    Vec3 tilt = Cross(front - back, right - left);
    normal =
        Dot(tilt, up) > 0.3f * Length(tilt) ? Normalize(Slerp(normal, Normalize(tilt), NormalShare)) : up;
    float mean = Dot(up, (front + back + left + right) / 4.0f - ground);
    double height = double(Length(ground) + std::max(mean, 0.0f));
    double most = double(std::max(Length(step), SlowestRise * seconds));
    position = Normalize(there) * (before + Clamp(height - before, -most, most));
}
