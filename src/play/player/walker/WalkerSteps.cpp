#include "play/player/walker/WalkerSteps.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/PhysicsQueries.h"

namespace {

constexpr float HighestStep = 0.62f, LowestStep = 0.02f; // metres
constexpr float SlowestStep = 0.2f;                      // m/s
constexpr float BackOff = 0.1f;    // casts begin this far behind, so that a touched wall counts
constexpr float EdgeDepth = 0.06f; // how far behind its edge a step is probed
constexpr float SameSlope = 0.95f; // of two normals
constexpr float Lift = 0.02f;      // above the step

/// Walls and structures, but nothing that a walker would push away.
constexpr auto Solid = [](const Collider& collider) {
    const Body* body = collider.AttachedBody();
    return !body || body->Kinematic();
};

bool Meets(const QueryShape& shape, Vec3 direction, float length, RayHit& hit) {
    return ShapeCast(shape, direction, length, hit, {.layers = 1}, Solid);
}

} // namespace

float FindStep(const CapsuleCollider& body, Vec3 up, Vec3 velocity, float seconds) {
    float speed = Length(velocity);
    if (speed < SlowestStep) return 0;
    const SceneObject& object = body.Object();
    float half = std::max(body.Radius(), body.Height() / 2);
    DVec3 centre = object.ExactPosition() + DVec3(object.Rotation() * body.Centre());
    auto raised = [&](float rise, Vec3 aside) {
        DVec3 middle = centre + DVec3(up * rise + aside), straight = DVec3(up * (half - body.Radius()));
        return QueryShape::Capsule(middle - straight, middle + straight, body.Radius() * 0.95f);
    };
    Vec3 ahead = velocity / speed, behind = ahead * -BackOff;
    float reach = speed * seconds + BackOff + EdgeDepth;

    RayHit wall;
    if (!Meets(raised(0, behind), ahead, reach, wall)) return 0;
    DVec3 feet = centre - DVec3(up * half);
    auto height = [&](Vec3 point) { return Dot(Vec3(DVec3(point) - feet), up); };
    float edge = height(wall.point);
    if (edge < LowestStep || edge > HighestStep) return 0;

    RayHit top;
    DVec3 above = DVec3(wall.point) + DVec3(ahead * EdgeDepth + up * (HighestStep + 0.05f - edge));
    if (!RayCast(above, -up, HighestStep + 0.1f, top, {.layers = 1}) || Dot(top.normal, up) < Walkable)
        return 0;
    // The player's round foot also meets the edge of a low kerb like a slope.
    if (Dot(wall.normal, up) > Walkable && Dot(wall.normal, top.normal) > SameSlope) return 0;
    float rise = height(top.point) + Lift;
    if (rise < LowestStep + Lift || rise > HighestStep + Lift) return 0;

    RayHit blocked;
    bool room =
        !Meets(raised(0, Vec3(0)), up, rise, blocked) && !Meets(raised(rise, behind), ahead, reach, blocked);
    return room ? rise : 0;
}
