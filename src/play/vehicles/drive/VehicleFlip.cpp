#include "play/vehicles/drive/VehicleFlip.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "play/vehicles/drive/VehicleSprings.h"
#include "rules/places/MoonPlace.h"

namespace {

constexpr float Tilted = 70; // degrees; a vehicle that leans farther has turned over
// Below this speed (m/s) and spin (rad/s) a vehicle lies still: `StillSpeed` if it is tilted, `Still` if it
// is on its belly
constexpr float StillSpeed = 1.5f, Still = 0.2f;
constexpr float SlidingSpin = 0.5f; // rad/s; a vehicle that spins faster is still tumbling
constexpr double FlipSeconds = 1.1;
constexpr float Arc = 1.4f, Lift = 0.35f; // metres: how high it hops, and from how high it drops at the end

DVec3 Between(DVec3 a, DVec3 b, float t) { return a + (b - a) * double(t); }

} // namespace

// A vehicle also counts as lying when a boulder under its belly lifts its wheels, and while it slides down a
// slope on its roof, which can take half a minute.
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
