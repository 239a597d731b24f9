#include "tools/hand/HeldToolPose.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"
#include "tools/hand/HeldToolModel.h"

namespace {

constexpr float SwingSeconds = 0.22f, BackSeconds = 0.3f; // to the ground, and up again
constexpr float FollowRate = 28;                          // a second; on the ground it follows at once
constexpr float RaiseRate = 4;                            // a second, also of the kick
// Metres and degrees of a tool that comes up, and of one that kicks
constexpr Vec3 Lowered{0.045f, -0.2f, -0.08f}, Kicked{0, -0.03f, 0.04f};
constexpr Vec3 LoweredTurn{12, 0, -8}, KickedTurn{32, 0, 0};
// Degrees from upright
constexpr float LeastLean = 40, MostLean = 78, LeanBeyondView = 25;
constexpr float HandAside = 0.28f; // metres to the right of the eyes

} // namespace

float HeldToolPose::Use() const { return Smoothstep(use); }

void HeldToolPose::Reset(const VaelToolDefinition& tool, HeldToolModel& model) {
    use = 0;
    raised = 1;
    contact.reset();
    lean = Euler(tool.heldHandleEuler);
    if (!model.Tool()) return;
    model.Tool()->SetLocalPose(DVec3(tool.heldPosition), Euler(tool.heldEuler));
    model.LeanHandle(lean);
}

HeldToolPose::Pose HeldToolPose::Carried(const VaelToolDefinition& tool) const {
    float lower = 1 - Smoothstep(raised), kicked = Smoothstep(kick);
    return {tool.heldPosition + Lowered * lower + Kicked * kicked,
            Euler(tool.heldEuler) * Euler(LoweredTurn * lower + KickedTurn * kicked)};
}

void HeldToolPose::Move(const VaelToolDefinition& tool, HeldToolModel& model, const SceneObject& eyes,
                        bool cleaning, const std::optional<Contact>& newContact, float seconds) {
    use = MoveTowards(use, cleaning, seconds / (cleaning ? SwingSeconds : BackSeconds));
    raised = MoveTowards(raised, 1, RaiseRate * seconds);
    kick = MoveTowards(kick, 0, RaiseRate * seconds);
    if (newContact) contact = newContact;

    SceneObject& object = *model.Tool();
    Pose now{object.LocalPosition(), object.LocalRotation()}, used = now, carried = Carried(tool);
    if (cleaning && contact) {
        Quat toEyes = Inverse(eyes.Rotation());
        used = {toEyes * Vec3(contact->point - eyes.ExactPosition()), toEyes * contact->rotation};
        lean = LeaningHandle(eyes);
    }
    float down = Use(), follow = Lerp(Ease(FollowRate, seconds), 1, down * down);
    object.SetLocalPose(DVec3(Lerp(now.position, Lerp(carried.position, used.position, down), follow)),
                        Slerp(now.rotation, Slerp(carried.rotation, used.rotation, down), follow));
    model.LeanHandle(Slerp(Euler(tool.heldHandleEuler), lean, down));
}

Quat HeldToolPose::LeaningHandle(const SceneObject& eyes) const {
    Vec3 toEyes(eyes.ExactPosition() - contact->point);
    float angle = LeanBeyondView + Angle(contact->rotation * Up, toEyes);
    angle = Clamp(angle, LeastLean, MostLean) * DegreesToRadians;
    Quat toHead = Inverse(contact->rotation);
    Vec3 toHand = toHead * (toEyes + eyes.RightAxis() * HandAside);
    toHand.y = 0;
    Vec3 aside = Length(toHand) < 0.1f ? -Forward : Normalize(toHand);
    Vec3 along = Up * std::cos(angle) + aside * std::sin(angle);
    // However the head turns, the grips stay at the player's right and left.
    return Look(Cross(toHead * eyes.RightAxis(), along), along);
}
