#include "play/vehicles/drive/VehicleFlip.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "play/vehicles/drive/VehicleSprings.h"
#include "rules/places/MoonPlace.h"

namespace {

constexpr float Tilted = 70;                     // degrees
constexpr float StillSpeed = 1.5f, Still = 0.2f; // m/s and rad/s: tilted; on its belly
constexpr float SlidingSpin = 0.5f;              // rad/s; faster, it still tumbles
constexpr double FlipSeconds = 1.1;
constexpr float Arc = 1.4f, Lift = 0.35f; // metres

DVec3 Between(DVec3 a, DVec3 b, float t) { return a + (b - a) * double(t); }

} // namespace

// A boulder under its belly holds a vehicle as surely as its own roof does. On its roof it may slide down a
// slope for half a minute, and that counts as lying.
void VehicleFlip::Watch(const Body& body, const VehicleSprings& springs) {
    float tilt = Angle(body.Object().UpAxis(), MoonPlace::UpAt(body.ExactPosition()));
    float spin = Length(body.Spin()), moving = std::max(Length(body.Velocity()), spin);
    bool onBelly = !springs.Touching() && !springs.InAir() && moving < Still;
    bool slides = !springs.InAir() && spin < SlidingSpin;
    bool lies = (tilt > Tilted && (moving < StillSpeed || slides)) || onBelly;
    lyingFor = lies ? lyingFor + Time::PhysicsDelta() : 0;
}

bool VehicleFlip::Start(Body& body) {
    const SceneObject& vehicle = body.Object();
    Vec3 up = MoonPlace::UpAt(body.ExactPosition());
    Vec3 ahead = ProjectOnPlane(vehicle.ForwardAxis(), up);
    if (Length(ahead) < 0.1f) ahead = ProjectOnPlane(vehicle.UpAxis(), up);
    auto place = VehicleStand::Find(body, body.ExactPosition(), ahead);
    if (!place) return false;
    from = {body.ExactPosition(), body.Rotation()};
    to = *place;
    to.position += DVec3(to.rotation * Up * Lift);
    since = Time::Now();
    running = true;
    body.SetKinematic(true);
    return true;
}

bool VehicleFlip::Step(Body& body) {
    auto t = float(Clamp01((Time::Now() - since) / FlipSeconds));
    Vec3 up = MoonPlace::UpAt(body.ExactPosition());
    body.MoveTo(Between(from.position, to.position, Smoothstep(t)) + DVec3(up * (std::sin(Pi * t) * Arc)),
                Slerp(from.rotation, to.rotation, Smoothstep(t)));
    if (t < 1) return false;
    running = false;
    lyingFor = 0;
    body.SetKinematic(false);
    body.SetVelocity(Vec3(0));
    body.SetSpin(Vec3(0));
    return true;
}

DVec3 VehicleFlip::OnTheWay(Vec3 local) const {
    float t = Smoothstep(float(Clamp01((Time::Now() - since) / FlipSeconds)));
    return Between(from.position + DVec3(from.rotation * local), to.position + DVec3(to.rotation * local), t);
}
