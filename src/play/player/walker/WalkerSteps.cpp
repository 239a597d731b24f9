#include "play/player/walker/WalkerSteps.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/PhysicsQueries.h"

namespace {

constexpr float HighestStep = 0.62f, LowestStep = 0.02f; // metres
constexpr float SlowestStep = 0.2f;                      // m/s; slower bodies don't climb steps
// Metres: casts ahead begin this far behind the body, or they would miss a wall that it already touches.
constexpr float BackOff = 0.1f;
constexpr float EdgeDepth = 0.06f; // metres behind a step's edge at which its height is measured
constexpr float SameSlope = 0.95f; // two normals belong to one slope if their cosine is higher
constexpr float Lift = 0.02f;      // metres that the body is lifted above the step's top

/// Whether a collider stays where it is when somebody walks into it.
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
    // A slope isn't a step. The body's round end also meets the edge of a low kerb at a slant, but there the
    // surface on top has another normal.
    if (Dot(wall.normal, up) > Walkable && Dot(wall.normal, top.normal) > SameSlope) return 0;
    float rise = height(top.point) + Lift;
    if (rise < LowestStep + Lift || rise > HighestStep + Lift) return 0;

    RayHit blocked;
    bool room =
        !Meets(raised(0, Vec3(0)), up, rise, blocked) && !Meets(raised(rise, behind), ahead, reach, blocked);
    return room ? rise : 0;
}
