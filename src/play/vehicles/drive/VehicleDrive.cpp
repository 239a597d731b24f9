#include "play/vehicles/drive/VehicleDrive.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "play/vehicles/drive/VehicleSprings.h"
#include "rules/places/MoonPlace.h"

namespace {

constexpr float Brakes = 12, Turnabout = 10, Rolling = 5.5f; // m/s²: braking, changing direction, coasting
constexpr float ReverseShare = 0.6f;
constexpr float SideGrip = 30, DriftGrip = 2.4f; // m/s² by which the tyres slow a sideways slide
constexpr float DriftTurn = 1.4f;
constexpr float UprightDot = 0.5f;
// How fast the vehicle's turning follows the steering, and how fast its tilting dies down, per second
constexpr float YawResponse = 12, TiltDamping = 5;
constexpr float SteerIn = 3.5f, SteerBack = 5; // how far the steering moves per second; 1 is fully turned
// A drift needs this much steering and speed (m/s), and ends after so many seconds without them
constexpr float DriftSteer = 0.3f, DriftKeeps = 0.4f, DriftEnds = 0.12f;
// In the air: the fastest turn (rad/s) and its acceleration (rad/s²) at heft 1, and the input that is ignored
constexpr float AirRate = 1.75f, AirResponse = 3, AirDeadZone = 0.35f;

} // namespace

bool VehicleDrive::Upright(const Body& body, const VehicleSprings& springs) {
    Vec3 up = body.Object().UpAxis();
    return Dot(up, springs.Normal()) >= UprightDot &&
           Dot(up, MoonPlace::UpAt(body.Object().ExactPosition())) >= UprightDot;
}

void VehicleDrive::AirInput::Follow(float input, bool onGround) {
    if (onGround) {
        before = std::abs(input) < AirDeadZone ? 0 : input;
        free = false;
    }
    free |= !onGround && (std::abs(input) < AirDeadZone || input * before <= 0);
}
float VehicleDrive::AirInput::Of(float input) const {
    return free && std::abs(input) >= AirDeadZone ? input : 0;
}

void VehicleDrive::Release() {
    steering = turnRate = slip = driftRelease = 0;
    drifting = false;
}

void VehicleDrive::Step(Body& body, const VehicleSprings& springs, const VehicleControls& controls,
                        const Figures& figures) {
    pitchInput.Follow(controls.airPitch, springs.Touching());
    turnInput.Follow(controls.airTurn, springs.Touching());
    if (springs.InAir()) Fly(body, controls, figures.heft);
    float wanted = controls.brake ? 0 : controls.steer;
    steering = MoveTowards(steering, wanted,
                           (std::abs(wanted) < 0.01f ? SteerBack : SteerIn) * Time::PhysicsDelta());
    turnRate = Dot(body.Spin(), springs.Normal()) * RadiansToDegrees;
    if (Upright(body, springs) && springs.Grip() > 0) return Pull(body, springs, controls, figures);
    drifting = false;
    slip = 0;
}

/// Begins a drift when the driver boosts through a bend at medium speed, and ends it soon after they stop
/// boosting or steering. `ahead` is the forward speed in m/s.
void VehicleDrive::Drift(const VehicleControls& controls, const Figures& figures, float ahead) {
    bool may = controls.boost && !controls.brake && controls.throttle >= 0 &&
               std::abs(controls.steer) > DriftSteer && ahead > DriftKeeps;
    if (drifting) {
        driftRelease = may ? 0 : driftRelease + Time::PhysicsDelta();
        drifting = driftRelease <= DriftEnds;
        return;
    }
    float slowest = std::min(0.25f * figures.baseSpeed, 0.8f), fastest = 0.8f * figures.baseSpeed;
    drifting = may && controls.throttle > 0 && ahead > slowest && ahead < fastest;
    driftRelease = 0;
}

void VehicleDrive::Pull(Body& body, const VehicleSprings& springs, const VehicleControls& controls,
                        const Figures& figures) {
    float dt = Time::PhysicsDelta(), grip = springs.Grip();
    Vec3 normal = springs.Normal(), forward = Normalize(ProjectOnPlane(body.Object().ForwardAxis(), normal)),
         right = Cross(normal, forward), velocity = body.Velocity(), spin = body.Spin();
    float ahead = Dot(forward, velocity), aside = Dot(right, velocity);
    bool stopped = controls.brake;
    float throttle = stopped ? 0 : controls.throttle;
    Drift(controls, figures, ahead);

    float share = throttle < 0 ? ReverseShare : (controls.boost ? figures.boost : 1) * figures.workPace;
    float rate = Brakes;
    if (!stopped && ahead * throttle < -0.05f) {
        rate = Turnabout;
    } else if (!stopped) {
        float pull =
            (controls.boost ? figures.boostedPull : figures.pull) * figures.speed / figures.baseSpeed;
        rate = (std::abs(throttle) < 0.01f ? Rolling : pull) * figures.heft;
    }
    float newAhead = MoveTowards(ahead, throttle * figures.speed * share, dt * rate);
    float newAside = MoveTowards(aside, 0, dt * (drifting ? DriftGrip : SideGrip));
    slip = std::abs(newAside);
    Vec3 change = forward * (newAhead - ahead) + right * (newAside - aside);
    body.AddVelocity((change - normal * (VehicleSprings::Downforce * dt)) * grip);

    float turn = steering * figures.turn;
    if (drifting) {
        turn *= DriftTurn;
    } else if (stopped) {
        turn = 0;
    } else {
        bool back = std::abs(newAhead) > 0.1f ? newAhead < 0 : throttle < 0;
        float pace = Clamp01(std::abs(newAhead) / std::max(figures.speed, 0.1f));
        turn *= (back ? -1 : 1) * (0.35f + 0.65f * Clamp01(2 * std::abs(newAhead))) * (1 - 0.18f * pace);
    }
    float yaw = Dot(spin, normal);
    Vec3 tilt = spin - normal * yaw;
    float yawChange = (turn * DegreesToRadians - yaw) * std::min(dt * YawResponse, 1.0f);
    body.SetSpin(spin + (normal * yawChange - tilt * std::min(dt * TiltDamping, 1.0f)) * grip);
}

/// In the air the driver flips and spins the vehicle; without input it keeps turning as it did.
void VehicleDrive::Fly(Body& body, const VehicleControls& controls, float heft) {
    float step = heft * AirResponse * Time::PhysicsDelta(), rate = AirRate * (0.4f * heft + 0.6f);
    float pitch = pitchInput.Of(controls.airPitch), turn = turnInput.Of(controls.airTurn);
    if (pitch == 0 && turn == 0) return;
    const SceneObject& vehicle = body.Object();
    Vec3 spin = vehicle.DirectionToLocal(body.Spin());
    if (pitch != 0) spin.x = MoveTowards(spin.x, pitch * rate, step);
    if (turn != 0) spin.y = MoveTowards(spin.y, turn * rate, step);
    body.SetSpin(vehicle.DirectionToWorld(spin));
}
