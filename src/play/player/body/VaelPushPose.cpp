#include "play/player/body/VaelPushPose.h"
#include "engine/maths/Scalar.h"
#include "play/tools/pose/PoseMaths.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"

namespace {

// Degrees by which a driver's chest twists and leans forward while they steer as far as they can
constexpr float SteerTwist = 24, SteerLean = 8;
// Degrees: how far the chest leans forward behind a vehicle, and how much more at full speed; how far the
// head tilts back; how far a shoulder turns at most
constexpr float StandingLean = 6, PushingLean = 6, HeadLean = 6, ShrugLimit = 15;
constexpr float FullPush = 2.5f;    // m/s at which the astronaut leans in fully
constexpr float MostHipLift = 0.3f; // metres that the hips move up or down at most, to stand on the ground

/// Degrees by which a finger's joint bends round a grip; the thumb's joints have negative numbers.
float GripCurl(int joint) { return joint < 0 ? 12 : joint == 0 ? 35 : 55; }

Vec3 Mirrored(Vec3 point, float side) { return {point.x * side, point.y, point.z}; }

} // namespace

VaelPushPose::VaelPushPose(const SceneObject& model) : leftArm(model, true), rightArm(model, false) {
    auto find = [&](BoneRole role) { return VaelGloveArm::Bone(model, role); };
    hips = find(BoneRole::Hips);
    chest = find(BoneRole::Chest);
    head = find(BoneRole::Head);
    legs[0] = {find(BoneRole::LeftUpperLeg), find(BoneRole::LeftLowerLeg), find(BoneRole::LeftFoot)};
    legs[1] = {find(BoneRole::RightUpperLeg), find(BoneRole::RightLowerLeg), find(BoneRole::RightFoot)};
    if (legs[0].foot) ankleHeight = Dot(Way(model, *legs[0].foot), model.UpAxis());
}

void VaelPushPose::Remember(SceneObject* bone) {
    if (bone) posed.push_back({bone, bone->LocalRotation()});
}

void VaelPushPose::Restore() {
    if (!hipsBefore) return;
    if (hips) hips->SetLocalPosition(DVec3(*hipsBefore));
    for (const Posed& one : posed) {
        if (one.bone) one.bone->SetLocalRotation(one.before);
    }
    posed.clear();
    hipsBefore.reset();
    leftArm.Close(0);
    rightArm.Close(0);
}

void VaelPushPose::MoveHips(DVec3 to, float blend) {
    if (!hips) return;
    DVec3 from = hips->ExactPosition();
    hips->SetPosition(from + (to - from) * double(Clamp01(blend)));
}

void VaelPushPose::Apply(const VaelAuthoredVehicleView& vehicle, float blend, float speed, float steering) {
    if (!leftArm.Valid() || !rightArm.Valid() || !vehicle.rightGrip || !vehicle.leftGrip) return;
    hipsBefore = hips ? hips->LocalPosition() : Vec3(0);
    if (vehicle.Seated())
        SitOn(vehicle, blend, steering);
    else
        StandBehind(vehicle, blend, speed);
    const SceneObject& frame = vehicle.Object();
    auto hold = [&](const VaelGloveArm& arm, const SceneObject& grip, float side) {
        PlaceHand(arm, grip.ExactPosition(), grip.Rotation(), frame, side, blend);
    };
    hold(leftArm, *vehicle.leftGrip, -1);
    hold(rightArm, *vehicle.rightGrip, 1);
}

/// Stands the lower boot on the ground behind the vehicle. The faster the vehicle goes, the more the
/// astronaut leans forward.
void VaelPushPose::StandBehind(const VaelAuthoredVehicleView& vehicle, float blend, float speed) {
    const SceneObject& frame = vehicle.Object();
    Vec3 up = frame.UpAxis(), right = frame.RightAxis();
    if (hips && legs[0].foot && legs[1].foot) {
        float lower = std::min(Dot(Way(frame, *legs[0].foot), up), Dot(Way(frame, *legs[1].foot), up));
        float lift = Clamp(ankleHeight - lower, -MostHipLift, MostHipLift);
        MoveHips(hips->ExactPosition() + DVec3(up * lift), blend);
    }
    if (!chest || !head) return;
    Remember(chest);
    Remember(head);
    float lean = SignedAngle(up, ProjectOnPlane(Way(*chest, *head), right), right);
    float wanted = StandingLean + PushingLean * Clamp01(std::abs(speed) / FullPush);
    chest->SetRotation(AxisTurn(right, (wanted - lean) * blend) * chest->Rotation());
    head->SetRotation(AxisTurn(right, -HeadLean * blend) * head->Rotation());
}

void VaelPushPose::SitOn(const VaelAuthoredVehicleView& vehicle, float blend, float steering) {
    const SceneObject& frame = vehicle.Object();
    const SceneObject& body = vehicle.Body();
    MoveHips(PointOf(body, vehicle.seatedHip), blend);
    if (chest) {
        Remember(chest);
        float s = vehicle.steeringWheel ? steering : 0;
        Quat lean = AxisTurn(frame.RightAxis(), (std::abs(s) * SteerLean + vehicle.seatedLean) * blend),
             twist = AxisTurn(frame.UpAxis(), s * SteerTwist * blend);
        chest->SetRotation(lean * twist * chest->Rotation());
    }
    for (int i = 0; i < 2; i++) {
        float side = i ? 1 : -1;
        Vec3 foot(vehicle.seatedHip.x + vehicle.seatedFoot.x * side, vehicle.seatedFoot.y,
                  vehicle.seatedFoot.z);
        PlaceFoot(legs[i], PointOf(body, foot), frame, side, blend);
    }
}

void VaelPushPose::ApplySeat(const SceneObject& frame, const Seat& seat, float blend) {
    if (!leftArm.Valid() || !rightArm.Valid()) return;
    hipsBefore = hips ? hips->LocalPosition() : Vec3(0);
    MoveHips(PointOf(frame, seat.hip), blend);
    for (int i = 0; i < 2; i++) {
        float side = i ? 1 : -1;
        PlaceFoot(legs[i], PointOf(frame, Mirrored(seat.ankle, side)), frame, side, blend);
        PlaceHand(i ? rightArm : leftArm, PointOf(frame, Mirrored(seat.hand, side)), frame.Rotation(), frame,
                  side, blend, seat.grip);
    }
}

/// Bends the astronaut forward, right shoulder first. To reach farther, they also lean against the table.
void VaelPushPose::ApplyReach(const SceneObject& frame, DVec3 grip, float blend) {
    if (!rightArm.Valid() || !chest || !head) return;
    hipsBefore = hips ? hips->LocalPosition() : Vec3(0);
    // `Easy` is how many metres the hand reaches without a bow. For each metre beyond that, the chest bows by
    // `BowPerMetre` degrees, up to `DeepestBow`. `HeadBow` is how many degrees the head bows while the chest
    // is upright.
    constexpr float Easy = 0.35f, BowPerMetre = 80, DeepestBow = 80, HeadBow = 14;
    constexpr float TwistShare = 0.57f; // how far the chest twists, as a share of the bow
    // Metres beyond `Easy` from which the hips move forward as well, and how far they move at most
    constexpr float Upright = 0.45f, MostLean = 0.34f;
    Vec3 way = ProjectOnPlane(Way(rightArm.upper->ExactPosition(), grip), frame.UpAxis());
    float beyond = Length(way) - Easy, bow = Clamp(beyond * BowPerMetre, 0.0f, DeepestBow);
    float lean = Clamp(beyond - Upright, 0.0f, MostLean);
    if (hips) MoveHips(hips->ExactPosition() + DVec3(frame.ForwardAxis() * lean), blend);
    Remember(chest);
    Remember(head);
    Quat twist = AxisTurn(frame.UpAxis(), -TwistShare * bow * blend);
    chest->SetRotation(twist * AxisTurn(frame.RightAxis(), bow * blend) * chest->Rotation());
    PlaceHand(rightArm, grip, frame.Rotation(), frame, 1, blend, 0.7f);
    head->SetRotation(AxisTurn(frame.RightAxis(), (HeadBow - bow / 2) * blend) * Inverse(twist) *
                      head->Rotation());
}

void VaelPushPose::PlaceFoot(const Leg& leg, DVec3 target, const SceneObject& frame, float side,
                             float blend) {
    if (!leg.thigh || !leg.shin || !leg.foot) return;
    Remember(leg.thigh);
    Remember(leg.shin);
    Remember(leg.foot);
    Quat thigh = leg.thigh->Rotation(), shin = leg.shin->LocalRotation(), foot = leg.foot->Rotation();
    BendLimb(*leg.thigh, *leg.shin, *leg.foot, target,
             frame.ForwardAxis() + frame.RightAxis() * (side * 0.1f));
    Quat bent = leg.shin->LocalRotation();
    leg.thigh->SetRotation(Slerp(thigh, leg.thigh->Rotation(), blend));
    leg.shin->SetLocalRotation(Slerp(shin, bent, blend));
    leg.foot->SetRotation(foot); // the boot keeps its direction
}

void VaelPushPose::PlaceHand(const VaelGloveArm& arm, DVec3 grip, Quat gripTurn, const SceneObject& frame,
                             float side, float blend, float closed) {
    for (SceneObject* bone : {arm.upper.Get(), arm.lower.Get(), arm.hand.Get(), arm.shoulder.Get()})
        Remember(bone);
    Quat upper = arm.upper->Rotation(), lower = arm.lower->LocalRotation(), hand = arm.hand->LocalRotation();
    Quat shoulder = arm.shoulder ? arm.shoulder->LocalRotation() : Quat(1, 0, 0, 0);

    Vec3 fingers = Normalize(gripTurn * Vec3(0, -0.45f, 1)), across = gripTurn * Vec3(-side, 0, 0);
    Quat turn = arm.HandRotation(fingers, across);
    DVec3 wrist = grip - DVec3(arm.Palm(fingers, across) * VaelGloveArm::FistDepth + turn * arm.palmOffset);
    arm.Shrug(wrist, ShrugLimit);
    // Elbows out, a little down and back
    BendLimb(*arm.upper, *arm.lower, *arm.hand, wrist,
             frame.RightAxis() * (side * 1.2f) - frame.UpAxis() * 0.35f - frame.ForwardAxis() * 0.05f);
    arm.hand->SetRotation(turn);

    Quat upperNow = arm.upper->Rotation(), lowerNow = arm.lower->LocalRotation(),
         handNow = arm.hand->LocalRotation();
    if (arm.shoulder) arm.shoulder->SetLocalRotation(Slerp(shoulder, arm.shoulder->LocalRotation(), blend));
    arm.upper->SetRotation(Slerp(upper, upperNow, blend));
    arm.lower->SetLocalRotation(Slerp(lower, lowerNow, blend));
    arm.hand->SetLocalRotation(Slerp(hand, handNow, blend));
    for (const VaelGloveArm::Finger& finger : arm.fingers) {
        Remember(finger.bone);
        Quat curled = finger.rest * AxisTurn(finger.axis, GripCurl(finger.joint) * closed);
        finger.bone->SetLocalRotation(Slerp(finger.bone->LocalRotation(), curled, blend));
    }
    arm.Close(blend * closed);
}
