#include "play/tools/hand/SweepDirection.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"

namespace {

constexpr float TurnSeconds = 0.15f;
constexpr float ShortestMove = 0.005f, FarthestMove = 1; // metres of the aim that say where it goes
constexpr float HandleAway = 0.5f; // cosine between a handle and the view, beyond which no hand would hold it
constexpr float Flat = 0.01f;      // squared length along the ground that still points somewhere

/// A direction of the view laid on the ground: ahead, or up for somebody who looks straight down.
Vec3 ViewAlong(const SceneObject& eyes, Vec3 normal) {
    Vec3 ahead = ProjectOnPlane(eyes.ForwardAxis(), normal);
    return Normalize(LengthSquared(ahead) < Flat ? ProjectOnPlane(eyes.UpAxis(), normal) : ahead);
}

} // namespace

Vec3 SweepDirection::Forward(const SceneObject& eyes, Vec3 normal) const {
    return AxisTurn(normal, locked ? lockedAngle : 0) * ViewAlong(eyes, normal);
}

void SweepDirection::Follow(const SceneObject& eyes, DVec3 aim, Vec3 normal, float seconds) {
    if (locked || !following) {
        forward = way = Forward(eyes, normal);
        turnSpeed = 0;
        lastAim = aim;
    }
    following = true;
    Vec3 move = ProjectOnPlane(Vec3(aim - lastAim), normal);
    if (float metres = Length(move); metres > ShortestMove) {
        if (metres < FarthestMove) way = move / metres;
        lastAim = aim;
    }
    // To and fro is all the same to a head: it turns by a quarter at most.
    if (Dot(way, forward) < 0) way = -way;
    if (handleAtRight && Dot(Cross(normal, way), ViewAlong(eyes, normal)) > HandleAway) way = -way;
    float rest = SignedAngle(forward, way, normal);
    forward = AxisTurn(normal, rest - SmoothDamp(rest, 0, turnSpeed, TurnSeconds, seconds)) * forward;
    Vec3 along = ProjectOnPlane(forward, normal);
    forward = LengthSquared(along) < Flat ? ViewAlong(eyes, normal) : Normalize(along);
}

void SweepDirection::ToggleLock(const SceneObject& eyes, Vec3 normal) {
    locked = !locked;
    lockedAngle = locked && following ? SignedAngle(ViewAlong(eyes, normal), forward, normal) : 0;
}
