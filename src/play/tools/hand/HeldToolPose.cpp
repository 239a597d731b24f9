#include "play/tools/hand/HeldToolPose.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/SceneObject.h"
#include "play/tools/hand/HeldToolModel.h"

namespace {

constexpr float SwingSeconds = 0.22f, BackSeconds = 0.3f; // to the ground, and up again
constexpr float LeapSeconds = 0.2f;                       // to another place on the ground
constexpr float RaiseRate = 4;                            // per second, for raising a tool and for the kick
// How far a tool is lowered before it comes up, and how far a kick moves it, in metres and degrees
constexpr Vec3 Lowered{0.045f, -0.2f, -0.08f}, Kicked{0, -0.03f, 0.04f};
constexpr Vec3 LoweredTurn{12, 0, -8}, KickedTurn{32, 0, 0};
// Degrees by which a handle leans from upright: at least, at most, and how much more than the line to the
// player's eyes
constexpr float LeastLean = 40, MostLean = 78, LeanBeyondView = 25;
constexpr float HandAside = 0.28f; // metres from the player's eyes to their hand, which is on the right
constexpr float BesideHand = 0.4f; // metres of the pole that stick out beyond the hand

/// How far to the right the player's hand is: less beside a wall, or the pole would end in it.
float RoomForHand(const SceneObject& eyes) {
    RayHit wall;
    bool met = RayCast(eyes.ExactPosition(), eyes.RightAxis(), HandAside + BesideHand, wall);
    return met ? wall.distance - BesideHand : HandAside;
}

/// Leans the handle towards the player's hand.
Quat LeaningHandle(const HeldToolPose::Contact& contact, const SceneObject& eyes) {
    Vec3 toEyes(eyes.ExactPosition() - contact.point);
    float angle = LeanBeyondView + Angle(contact.rotation * Up, toEyes);
    angle = Clamp(angle, LeastLean, MostLean) * DegreesToRadians;
    Quat toHead = Inverse(contact.rotation);
    Vec3 toHand = toHead * (toEyes + eyes.RightAxis() * RoomForHand(eyes));
    toHand.y = 0;
    Vec3 aside = Length(toHand) < 0.1f ? -Forward : Normalize(toHand);
    Vec3 along = Up * std::cos(angle) + aside * std::sin(angle);
    // However the head turns, the grips stay at the player's right and left.
    return Look(Cross(toHead * eyes.RightAxis(), along), along);
}

} // namespace

float HeldToolPose::Use() const { return Smoothstep(use); }

HeldToolPose::Pose HeldToolPose::Between(const Pose& a, const Pose& b, float t) {
    return {Lerp(a.position, b.position, t), Slerp(a.rotation, b.rotation, t), Slerp(a.handle, b.handle, t)};
}

HeldToolPose::Pose HeldToolPose::Carried(const VaelToolDefinition& tool) const {
    float lower = 1 - Smoothstep(raised), kicked = Smoothstep(kick);
    return {tool.heldPosition + Lowered * lower + Kicked * kicked,
            Euler(tool.heldEuler) * Euler(LoweredTurn * lower + KickedTurn * kicked),
            Euler(tool.heldHandleEuler)};
}

HeldToolPose::Pose HeldToolPose::Touching(const Contact& contact, const SceneObject& eyes) {
    Quat toEyes = Inverse(eyes.Rotation());
    return {toEyes * Vec3(contact.point - eyes.ExactPosition()), toEyes * contact.rotation,
            LeaningHandle(contact, eyes)};
}

void HeldToolPose::Reset(const VaelToolDefinition& tool, HeldToolModel& model) {
    use = kick = 0;
    raised = leapt = 1;
    touched = false;
    Pose carried = Carried(tool);
    model.Place(carried.position, carried.rotation, carried.handle);
}

void HeldToolPose::Leap() {
    if (use > 0) leapt = 0;
}

void HeldToolPose::Move(const VaelToolDefinition& tool, HeldToolModel& model, const SceneObject& eyes,
                        const std::optional<Contact>& contact, float seconds) {
    if (contact && !touched) Leap(); // the tool may still be coming back from another place
    touched = contact.has_value();
    if (contact) {
        float left = 1 - Smoothstep(leapt);
        leapt = MoveTowards(leapt, 1, seconds / LeapSeconds);
        // The share of the remaining distance that the head covers in this frame
        float share = left > 0 ? 1 - (1 - Smoothstep(leapt)) / left : 1;
        used = Between(used, Touching(*contact, eyes), share);
    }
    use = MoveTowards(use, touched, seconds / (touched ? SwingSeconds : BackSeconds));
    raised = MoveTowards(raised, 1, RaiseRate * seconds);
    kick = MoveTowards(kick, 0, RaiseRate * seconds);
    Pose now = Between(Carried(tool), used, Use());
    model.Place(now.position, now.rotation, now.handle);
}
