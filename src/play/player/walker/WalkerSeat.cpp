#include "play/player/walker/WalkerSeat.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Bounds.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/player/walker/Ride.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/vehicles/VaelVehicleSeats.h"

namespace {

// Metres, degrees, seconds and m/s
constexpr float DriverPitch = 12, PassengerPitch = 10; // of the eyes, when the player has just sat down
// Pitch of the camera behind the vehicle: at first, and its range. The last is the range of a passenger's
// eyes, up and down.
constexpr float CameraPitch = 25, LowestPitch = 10, HighestPitch = 65, HighestLook = 85;
constexpr float NearestCamera = 5, FarthestCamera = 10, CameraPerSize = 2.7f, LowestFocus = 1.1f;
constexpr double SettleSeconds = 1.2; // how long the camera stays where the driver turned it
// After that, if the vehicle is faster than `Moving`, the driver's camera swings back behind it, at
// `ReturnRate` per second.
constexpr float ReturnRate = 2.5f, Moving = 1.5f;
// The camera follows a vehicle's turns smoothly, at `HeadingRate` per second and at most `MostBehind` degrees
// behind them, or boulders would jerk it.
constexpr float HeadingRate = 8, MostBehind = 15;
constexpr float BallRadius = 0.25f, BallGap = 0.1f;
// Share of the camera's distance. If less is free, the camera moves up and looks down on the vehicle, instead
// of standing inside it.
constexpr float LeastClear = 0.5f;
constexpr float OutRate = 4;     // per second, of the camera moving out again after a wall
constexpr float FlatWay = 0.04f; // squared length; shorter directions along the ground are ignored

float Wrapped(float degrees) { return degrees - 360 * std::round(degrees / 360); }

/// `SignedAngle` is only accurate to a fiftieth of a degree, which would make the whole picture tremble.
float FineAngle(Vec3 from, Vec3 to, Vec3 axis) {
    return std::atan2(Dot(Cross(from, to), axis), Dot(from, to)) * RadiansToDegrees;
}

} // namespace

void WalkerSeat::Drive(SceneObject& where) {
    Sit(where, DriverPitch);
    atEyes = false;
    driven = where.InParents<Ride>();
    Frame(driven ? driven->Object() : where);
}

void WalkerSeat::RideAlong(SceneObject& where, SceneObject& vehicle) {
    if (seat != &where || driven) {
        Sit(where, PassengerPitch);
        atEyes = walker.camera.view == WalkerView::FirstPerson;
    }
    driven = nullptr;
    Frame(vehicle);
}

void WalkerSeat::Sit(SceneObject& where, float lookPitch) {
    seat = where;
    seatBefore = where.Rotation();
    walker.heading = where.ForwardAxis();
    walker.camera.pitch = lookPitch;
    walker.camera.Cut();
    pitch = CameraPitch;
    yaw = 0;
    turnedAt = -99;
    ahead = where.ForwardAxis();
}

void WalkerSeat::Leave() {
    seat = nullptr;
    root = nullptr;
    driven = nullptr;
    atEyes = false;
}

Ride* WalkerSeat::Vehicle() const { return root ? root->Get<Ride>() : nullptr; }

/// Chooses the point that the camera looks at, and its distance by the vehicle's size.
void WalkerSeat::Frame(SceneObject& vehicle) {
    root = vehicle;
    Bounds bounds = Bounds::Around(vehicle.Position(), Vec3(1));
    for (Collider* collider : vehicle.AllInChildren<Collider>(false)) {
        if (!collider->Trigger() && collider->Running()) bounds.Add(collider->WorldBounds());
    }
    focus = vehicle.PointToLocal(bounds.Centre());
    focus.y = std::max(focus.y, LowestFocus);
    lift = driven ? Dot(vehicle.PointToWorld(focus) - Vec3(driven->CameraPivot()), vehicle.UpAxis()) : 0;
    distance = Clamp(CameraPerSize * Length(bounds.Extents()), NearestCamera, FarthestCamera);
    room = distance;
}

void WalkerSeat::Turn(Vec2 degrees) {
    walker.heading = AxisTurn(walker.up, degrees.x) * walker.heading;
    if (atEyes) {
        walker.camera.pitch = Clamp(walker.camera.pitch + degrees.y, -HighestLook, HighestLook);
        return;
    }
    pitch = Clamp(pitch + degrees.y, LowestPitch, HighestPitch);
    yaw = Wrapped(yaw + degrees.x);
    if (Dot(degrees, degrees) > 1e-6f) turnedAt = Time::Unscaled();
}

void WalkerSeat::Follow() {
    if (!seat) return;
    Vec3 up = MoonPlace::UpAt(seat->ExactPosition());
    if (driven)
        FollowDriver(up);
    else
        walker.heading = seat->Rotation() * Inverse(seatBefore) * walker.heading;
    seatBefore = seat->Rotation();
    walker.up = up;
    walker.Object().SetPose(seat->ExactPosition(), seat->Rotation());
}

void WalkerSeat::FollowDriver(Vec3 up) {
    Vec3 nose = driven->Object().ForwardAxis();
    Vec3 heading = ProjectOnPlane(FromTo(walker.up, up) * walker.heading, up);
    if (LengthSquared(heading) < 1e-6f) heading = ProjectOnPlane(nose, up);
    walker.heading = Normalize(heading);
    Vec3 flat = ProjectOnPlane(nose, up);
    if (LengthSquared(flat) <= FlatWay) return;
    flat = Normalize(flat);
    if (!driven->Upright()) {
        yaw = SignedAngle(flat, walker.heading, up);
        ahead = flat;
        return;
    }
    float behind = FineAngle(flat, ahead, up) * (1 - Ease(HeadingRate, Time::Delta()));
    ahead = AxisTurn(up, Clamp(behind, -MostBehind, MostBehind)) * flat;
    if (Length(driven->Velocity()) > Moving && Time::Unscaled() - turnedAt > SettleSeconds)
        yaw -= Wrapped(yaw) * Ease(ReturnRate, Time::Delta());
    walker.heading = AxisTurn(up, yaw) * ahead;
}

WalkerSeat::Eye WalkerSeat::FirstPerson() const {
    Vec3 up = seat->UpAxis(), ahead = ProjectOnPlane(walker.heading, up);
    ahead = Normalize(LengthSquared(ahead) < 1e-6f ? seat->ForwardAxis() : ahead);
    float angle = walker.camera.pitch * DegreesToRadians;
    return {seat->ExactPosition() + DVec3(seat->DirectionToWorld(VaelVehicleSeats::Eye)),
            Look(ahead * std::cos(angle) - up * std::sin(angle), up)};
}

WalkerSeat::Eye WalkerSeat::Behind() {
    const SceneObject& frame = root ? *root : *seat;
    Vec3 up = walker.up, ahead = Normalize(ProjectOnPlane(walker.heading, up));
    DVec3 from = driven ? driven->CameraPivot() + DVec3(up * lift)
                        : frame.ExactPosition() + DVec3(frame.VectorToWorld(focus));
    auto away = [&](float angle) { return up * std::sin(angle) - ahead * std::cos(angle); };
    // Capsules don't block the view, because they are small and may lie on the vehicle.
    auto inTheWay = [&](const Collider& collider) {
        return !collider.Object().IsUnder(frame) && !collider.Object().InParents<VaelDustCanisterView>();
    };
    auto freeAt = [&](float angle) {
        RayHit hit;
        bool met = ShapeCast(QueryShape::Sphere(from, BallRadius), away(angle), distance, hit, {.layers = 1},
                             inTheWay);
        return met ? std::max(hit.distance - BallGap, BallGap) : distance;
    };
    float angle = pitch * DegreesToRadians, free = freeAt(angle);
    // With a wall close behind the vehicle, the camera moves up and looks down, instead of standing inside
    // the vehicle.
    if (float clear = distance * LeastClear; free < clear) {
        float steeper = std::min(std::acos(free * std::cos(angle) / clear), HighestPitch * DegreesToRadians);
        if (float above = freeAt(steeper); above > free) {
            angle = steeper;
            free = above;
        }
    }
    room =
        std::min(free, Lerp(room, distance, Ease(OutRate, Time::UnscaledDelta()))); // in at once, out gently
    return {from + DVec3(away(angle) * room), Look(-away(angle), up)};
}
