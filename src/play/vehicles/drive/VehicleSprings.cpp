#include "play/vehicles/drive/VehicleSprings.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

namespace {

// A spring's frequency in hertz, and its damping, where 1 would stop all bouncing
constexpr float Frequency = 1.75f, DampingRatio = 0.7f;
constexpr float Omega = 2 * Pi * Frequency;
constexpr float StrongestPush = 50; // the most by which a spring accelerates its load, m/s²
// A spring that is pressed below `BumpShare` of its length under load is helped by a buffer, which is
// `BumpStiffer` times as stiff.
constexpr float BumpShare = 0.2f, BumpStiffer = 6;
constexpr float Reach = 1.8f; // a spring's greatest length, as a multiple of its length under load
constexpr float TravelPerRadius = 0.6f, LeastTravel = 0.14f, MostTravel = 0.4f;
constexpr float LeastGroundDot = 0.42f;           // the cosine of the steepest slope that counts as ground
constexpr float GroundFollow = 18, AirFollow = 3; // how fast the smoothed normal follows, per second
// A vehicle counts as in the air after `AirAfter` seconds without contact. A touch of its body counts as
// contact for `TouchGrace` seconds, but in `OffGround` only for `HopGrace`.
constexpr double AirAfter = 0.25, TouchGrace = 0.1;
constexpr double HopGrace = 0.06;
constexpr float BalanceShare = 0.35f; // the lowest centre of mass, as a share of the vehicle's height

} // namespace

void VehicleSprings::SetUp(Body& body, const VaelAuthoredVehicleView& view) {
    struts.clear();
    auto add = [&](Vec3 rest, float radius, float travel, int wheel) {
        struts.push_back(
            {.rest = rest, .radius = radius, .travel = travel, .length = travel, .wheel = wheel});
    };
    for (int i = 0; i < int(view.wheels.size()); i++)
        add(view.WheelRest(i), view.wheelRadius,
            Clamp(view.wheelRadius * TravelPerRadius, LeastTravel, MostTravel), i);
    if (view.wheels.size() == 2) add({0, 0.1f, 0.4f}, 0.1f, 0.1f, -1); // the nose rests on a skid

    Vec3 middle(0);
    for (const Strut& strut : struts) middle += strut.rest / float(struts.size());
    body.SetCentreOfMass({0, std::max(BalanceShare * VehicleStand::BoxOf(body).high.y, middle.y), middle.z});
    load = body.Mass() / float(struts.size());
}

void VehicleSprings::Release(Vec3 up) {
    for (Strut& strut : struts) {
        strut.length = 0; // a greater length would turn the first step on the ground into a hard landing
        strut.contact = false;
    }
    normal = up;
    grounded = inAir = false;
    touching = 0;
    groundedAt = Time::Now();
}

void VehicleSprings::Touch() { touchedAt = Time::Now(); }
bool VehicleSprings::OffGround() const { return touching == 0 && Time::Now() - touchedAt >= HopGrace; }

// `ShapeCast` leaves out colliders that the ball overlaps at the start. Otherwise a wheel that brushes a wall
// would be thrown off it.
void VehicleSprings::Feel(Strut& strut, const Body& body, Vec3 bodyUp) const {
    const SceneObject& vehicle = body.Object();
    DVec3 from =
        vehicle.ExactPosition() + DVec3(vehicle.DirectionToWorld(strut.rest) + bodyUp * strut.travel);
    float reach = strut.travel * Reach;
    auto others = [&](const Collider& collider) { return collider.AttachedBody() != &body; };
    RayHit hit;
    strut.contact =
        ShapeCast(QueryShape::Sphere(from, strut.radius), -bodyUp, reach, hit, {.layers = 1}, others);
    strut.length = strut.contact ? hit.distance : reach;
    if (strut.contact) {
        strut.point = hit.point;
        strut.normal = hit.normal;
    }
}

/// Returns the spring's push in newtons. At the length `travel` it carries its share of the vehicle's weight.
/// `before` is the spring's length in the last step.
float VehicleSprings::Force(const Strut& strut, float before, float gravity) const {
    float stiffness = load * Omega * Omega, damping = load * 2 * DampingRatio * Omega;
    float speed = (before - strut.length) / Time::PhysicsDelta();
    float force = load * (gravity + Downforce) + stiffness * (strut.travel - strut.length) + damping * speed;
    float bump = BumpShare * strut.travel - strut.length;
    if (bump > 0) force += stiffness * BumpStiffer * bump + damping * std::max(speed, 0.0f);
    return Clamp(force, 0.0f, load * StrongestPush);
}

void VehicleSprings::Step(Body& body, Vec3 up, float gravity) {
    Vec3 bodyUp = body.Object().UpAxis(), normals(0);
    touching = 0;
    for (Strut& strut : struts) {
        float before = strut.length;
        Feel(strut, body, bodyUp);
        if (!strut.contact) continue;
        touching++;
        normals += strut.normal;
        body.AddForceAt(bodyUp * Force(strut, before, gravity), strut.point);
    }
    normals = Normalize(normals);
    grounded = touching > 0 && Dot(normals, up) > LeastGroundDot;
    normal = Normalize(Slerp(normal, grounded ? normals : up,
                             Ease(grounded ? GroundFollow : AirFollow, Time::PhysicsDelta())));

    double now = Time::Now();
    if (touching > 0 || now - touchedAt < TouchGrace) groundedAt = now;
    inAir = now - groundedAt >= AirAfter;
}

float VehicleSprings::Travel(int wheel) const {
    for (const Strut& strut : struts) {
        // Its length is 0 until the first step after `Release`. A vehicle parked far away waits for that
        // step, and its wheels must be seen on the ground.
        if (strut.wheel == wheel && strut.length > 0)
            return Clamp(strut.travel - strut.length, -0.8f * strut.travel, strut.travel);
    }
    return 0;
}

float VehicleSprings::HalfWidth() const {
    float widest = 0;
    for (const Strut& strut : struts) widest = std::max(widest, std::abs(strut.rest.x) + strut.radius);
    return widest;
}
