#include "play/tools/hand/SweepDirection.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"

namespace {

constexpr float TurnSeconds = 0.15f;
// Metres: the head follows only movements of the aim that are between these.
constexpr float ShortestMove = 0.005f, FarthestMove = 1;
// Cosine between handle and view. Above it, the handle points away from the player.
constexpr float HandleAway = 0.5f;
constexpr float Flat = 0.01f; // squared length; shorter directions along the ground are ignored

/// The view's direction along the ground. If the player looks straight down, it is that of their view's upper
/// edge.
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
    // A head that sweeps to and fro needn't turn round, so moving backwards counts as moving forwards.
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
