#include "play/tools/pose/VaelToolHoldPose.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"
#include "play/tools/pose/PoseMaths.h"

namespace {

constexpr float ShrugLimit = 15; // degrees by which a shoulder turns at most to help its arm

// How things are carried. `…Follow` is the share of the chest's turns that they follow. `…Carry` is where the
// hand holds them, or where a block's middle is, measured from the idle astronaut's root. `…Handle` is the
// point that the hand holds, in the thing's own space, and `…Turn` the thing's Euler angles.
constexpr float ToolFollow = 0.75f, CapsuleFollow = ToolFollow * 0.5f, BlockFollow = ToolFollow * 0.6f;
constexpr Vec3 AirLift{0, 0.07f, 0.05f}; // moves a tool up and ahead while the astronaut is in the air
constexpr Vec3 CapsuleCarry{0.54f, 0.9f, 0.06f}, CapsuleHandle{0, 0.597f, 0}, CapsuleTurn{0, -90, 0};
constexpr Vec3 MugCarry{0.4f, 0.98f, 0.26f}, MugHandle{-0.1f, 0.0736f, 0}, MugTurn{0, -135, 0};
constexpr Vec3 BlockCarry{0, 0.95f, 0.6f};
// How far the palms are from the block's middle towards the astronaut. At 1 they would be on its near side.
constexpr float BlockHold = 0.5f;
// A flat palm is this many metres nearer to the hand's bones than the middle of a handle in a fist.
constexpr float FlatPalm = 0.017f;

// Where an elbow usually points: to the arm's own side, down, back
constexpr Vec3 SideBend{0.7f, 0.6f, 0.15f};

constexpr Vec3 HelmetCentre{0, 1.685f, 0.05f};
constexpr Vec3 PoleStart{0.08f, 1, 0.34f};
constexpr float LeftAlong = 0.42f; // metres from the pole's start to the left hand

/// By how many degrees a joint curls round a handle.
float FistCurl(int joint) {
    switch (joint) {
    case -1:
        return 10;
    case -2:
        return 22;
    case -3:
        return 18;
    case 0:
        return 58;
    case 1:
        return 72;
    default:
        return 48;
    }
}

/// How far a rotation turns about an axis, in degrees.
float TwistAngle(Quat q, Vec3 axis) {
    if (q.w < 0) q = -q;
    return 2 * std::atan2(Dot(axis, {q.x, q.y, q.z}), q.w) * RadiansToDegrees;
}

} // namespace

VaelToolHoldPose::VaelToolHoldPose(SceneObject& model, SurfaceProbe probe)
    : root(model), left(model, true), right(model, false), probe(std::move(probe)) {
    chest = VaelGloveArm::Bone(model, BoneRole::UpperChest);
    if (!chest) chest = VaelGloveArm::Bone(model, BoneRole::Chest);
    spine = VaelGloveArm::Bone(model, BoneRole::Spine);
    head = VaelGloveArm::Bone(model, BoneRole::Head);
}

void VaelToolHoldPose::Calibrate() {
    if (!chest) return;
    chestRestPosition = root->DirectionToLocal(Way(*root, *chest));
    chestRestRotation = Inverse(root->Rotation()) * chest->Rotation();
    if (head) helmetLocal = head->DirectionToLocal(Way(head->ExactPosition(), PointOf(*root, HelmetCentre)));
}

void VaelToolHoldPose::Remember(SceneObject* bone) {
    if (bone) posed.push_back({bone, bone->LocalRotation()});
}

void VaelToolHoldPose::Restore() {
    if (posed.empty()) return;
    for (size_t i = posed.size(); i-- > 0;) { // last one first: a bone may have been bent twice
        if (SceneObject* bone = posed[i].bone) bone->SetLocalRotation(posed[i].before);
    }
    posed.clear();
    left.Close(0);
    right.Close(0);
}

// What follows the chest

Quat VaelToolHoldPose::Follow(float amount) const {
    Quat turned = Inverse(root->Rotation()) * chest->Rotation() * Inverse(chestRestRotation);
    return Slerp(Quat(1, 0, 0, 0), turned, amount);
}

DVec3 VaelToolHoldPose::ChestPoint(Vec3 rest, Quat follow) const {
    return chest->ExactPosition() + DVec3(root->World().basis * (follow * (rest - chestRestPosition)));
}

// A glove on a handle

Vec3 VaelToolHoldPose::Grip(VaelGloveArm& arm, const Handle& handle, float blend) {
    SceneObject &upper = *arm.upper, &lower = *arm.lower, &hand = *arm.hand;
    Remember(&upper);
    Remember(&lower);
    Remember(&hand);
    Quat upperBefore = upper.Rotation(), lowerBefore = lower.LocalRotation(),
         handBefore = hand.LocalRotation();
    size_t twistsFrom = posed.size();
    for (SceneObject* twist : arm.forearmTwist) Remember(twist);

    Vec3 bend = handle.bend == Vec3(0) ? SideBend : handle.bend;
    Vec3 hint = root->RightAxis() * (arm.left ? -bend.x : bend.x) - root->UpAxis() * bend.y -
                root->ForwardAxis() * bend.z;
    Vec3 across = Normalize(handle.across), palm = handle.palm;
    if (handle.roll) {
        Vec3 thumb = handle.thumb == Vec3(0) ? hand.Rotation() * arm.gripBasis * Up : handle.thumb;
        if (Dot(across, thumb) < 0) across = -across;
        palm = Way(upper.ExactPosition(), handle.at);
    }
    palm = Normalize(ProjectOnPlane(palm, across));

    Quat turn;
    DVec3 wrist;
    Quat shoulderBefore = arm.shoulder ? arm.shoulder->LocalRotation() : Quat(1, 0, 0, 0);
    int passes = handle.roll ? 3 : 1; // a rolling glove turns until its fingers point where the forearm does
    for (int pass = 0; pass < passes; pass++) {
        if (pass > 0) {
            Vec3 forearm = ProjectOnPlane(Way(lower, hand), across);
            if (LengthSquared(forearm) < 1e-6f) break;
            palm = arm.Palm(forearm, across);
        }
        turn = arm.HandRotation(arm.Fingers(palm, across), across);
        wrist = handle.at - DVec3(palm * VaelGloveArm::FistDepth + turn * arm.palmOffset);
        if (pass == 0) {
            Remember(arm.shoulder);
            arm.Shrug(wrist, ShrugLimit);
        }
        BendLimb(upper, lower, hand, wrist, hint);
    }
    Vec3 missing = Way(hand.ExactPosition(), wrist);
    Twist(arm, turn, handBefore);
    hand.SetRotation(turn);

    if (blend < 1) {
        Quat upperNow = upper.Rotation();
        if (arm.shoulder)
            arm.shoulder->SetLocalRotation(Slerp(shoulderBefore, arm.shoulder->LocalRotation(), blend));
        upper.SetRotation(Slerp(upperBefore, upperNow, blend));
        lower.SetLocalRotation(Slerp(lowerBefore, lower.LocalRotation(), blend));
        hand.SetLocalRotation(Slerp(handBefore, hand.LocalRotation(), blend));
        for (size_t i = 0; i < arm.forearmTwist.size(); i++) {
            SceneObject& twist = *arm.forearmTwist[i];
            twist.SetLocalRotation(Slerp(posed[twistsFrom + i].before, twist.LocalRotation(), blend));
        }
    }
    for (const VaelGloveArm::Finger& finger : arm.fingers) {
        Remember(finger.bone);
        Quat closed = finger.rest * AxisTurn(finger.axis, FistCurl(finger.joint));
        finger.bone->SetLocalRotation(Slerp(finger.bone->LocalRotation(), closed, blend));
    }
    arm.Close(blend * handle.fist);
    return missing;
}

Vec3 VaelToolHoldPose::Grip(VaelGloveArm& arm, const SceneObject& view, Vec3 at, Vec3 axis, Vec3 palm,
                            float blend) {
    return Grip(
        arm,
        {.at = PointOf(view, at), .across = view.DirectionToWorld(axis), .palm = view.DirectionToWorld(palm)},
        blend);
}

/// Spreads the hand's turn about the forearm over the sleeve, which would otherwise look wrung at the wrist.
void VaelToolHoldPose::Twist(const VaelGloveArm& arm, Quat hand, Quat handBefore) {
    constexpr float FirstShare = 0.35f, LastShare = 0.8f;
    Vec3 forearm = Normalize(Way(*arm.lower, *arm.hand));
    float twist = TwistAngle(hand * Inverse(arm.lower->Rotation() * handBefore), forearm), given = 0;
    for (size_t i = 0; i < arm.forearmTwist.size(); i++) {
        float share = i == 0 ? FirstShare : LastShare;
        SceneObject& bone = *arm.forearmTwist[i];
        bone.SetRotation(AxisTurn(forearm, twist * (share - given)) * bone.Rotation());
        given = share;
    }
}

// Carrying

void VaelToolHoldPose::Apply(const VaelToolDefinition& tool, SceneObject& view, float blend, float lift) {
    if (!right.Valid() || !chest) return;
    Quat follow = Follow(ToolFollow);
    bool rolls = LengthSquared(tool.carryHoldAxis) > 1e-4f;
    Vec3 hold = (rolls ? tool.carryHold : tool.rightGrip) * view.Scale();
    Quat turn = root->Rotation() * follow * Euler(tool.carryEuler);
    view.SetPose(ChestPoint(tool.carryGrip + AirLift * lift, follow) - DVec3(turn * hold), turn);
    if (SceneObject* handle = Measure(view).handle) handle->SetLocalRotation(Quat(1, 0, 0, 0));

    Vec3 missing = rolls ? Grip(right,
                                {.at = PointOf(view, tool.carryHold),
                                 .across = view.DirectionToWorld(tool.carryHoldAxis),
                                 .roll = true},
                                blend)
                         : Grip(right, view, tool.rightGrip, tool.rightGripAxis, tool.rightGripPalm, blend);
    view.SetPosition(view.ExactPosition() - DVec3(missing * blend));
    if (tool.twoHanded && left.Valid() && LengthSquared(tool.leftGripAxis) > 1e-4f)
        Grip(left, view, tool.leftGrip, tool.leftGripAxis, tool.leftGripPalm, blend);
}

void VaelToolHoldPose::CarryInHand(SceneObject& object, Vec3 carry, Vec3 handle, Quat turn, Vec3 axis,
                                   Vec3 palm, float blend) {
    if (!right.Valid() || !chest) return;
    Quat follow = Follow(CapsuleFollow);
    turn = root->Rotation() * follow * turn;
    object.SetPose(ChestPoint(carry, follow) - DVec3(turn * (handle * object.Scale())), turn);
    Vec3 missing = Grip(right, object, handle, axis, palm, blend);
    object.SetPosition(object.ExactPosition() - DVec3(missing * blend));
}

void VaelToolHoldPose::ApplyCapsule(SceneObject& capsule, float blend) {
    CarryInHand(capsule, CapsuleCarry, CapsuleHandle, Euler(CapsuleTurn), Right, Forward, blend);
}

void VaelToolHoldPose::ApplyMug(SceneObject& mug, float blend) {
    CarryInHand(mug, MugCarry, MugHandle, Euler(MugTurn), Up, Right, blend);
}

void VaelToolHoldPose::ApplyBlock(SceneObject& view, SceneObject& block, float blend) {
    if (!right.Valid() || !left.Valid() || !chest) return;
    const Bounds& box = Measure(block).box;
    if (box.Empty()) return;
    Quat follow = Follow(BlockFollow), turn = root->Rotation() * follow;
    view.SetPose(ChestPoint(BlockCarry, follow) - DVec3(turn * (box.Centre() * view.Scale())), turn);
    auto palmAt = [&](float side) {
        Vec3 size = box.Extents();
        return PointOf(view, box.Centre() + Vec3((size.x - FlatPalm) * side, 0, -size.z * BlockHold));
    };
    Vec3 missing = (Shortfall(right, palmAt(1)) + Shortfall(left, palmAt(-1))) * 0.5f;
    view.SetPosition(view.ExactPosition() - DVec3(missing * blend));
    for (VaelGloveArm* arm : {&right, &left}) {
        float side = arm->left ? -1 : 1;
        Grip(*arm,
             {.at = palmAt(side),
              .across = view.UpAxis(),
              .palm = view.RightAxis() * -side,
              .bend = FrontBend,
              .fist = 0},
             blend);
    }
}

float VaelToolHoldPose::ArmReach(const VaelGloveArm& arm) const {
    return arm.UpperLength() + arm.LowerLength() + Length(arm.palmOffset);
}

/// How much farther away a grip is than a comfortably stretched arm reaches.
Vec3 VaelToolHoldPose::Shortfall(const VaelGloveArm& arm, DVec3 grip) const {
    constexpr float Comfortable = 0.96f;
    Vec3 way = Way(arm.upper->ExactPosition(), grip);
    float reach = Comfortable * ArmReach(arm);
    return Length(way) > reach ? way - Normalize(way) * reach : Vec3(0);
}

/// Each model is measured only once.
VaelToolHoldPose::Held& VaelToolHoldPose::Measure(const SceneObject& view) {
    auto [found, isNew] = measured.try_emplace(view.Number());
    Held& held = found->second;
    if (!isNew) return held;
    Mat4 toView = glm::inverse(view.MatrixFrom(view.ExactPosition()));
    for (MeshRenderer* part : view.AllInChildren<MeshRenderer>()) {
        if (part->mesh)
            held.box.Add(
                part->mesh->Box().Transformed(toView * part->Object().MatrixFrom(view.ExactPosition())));
    }
    held.handle = view.FindDeep("Broom_Handle");
    if (held.handle) held.joint = held.handle->LocalPosition();
    return held;
}

// First person

DVec3 VaelToolHoldPose::Reach(DVec3 grip, float weight) {
    DVec3 start = PointOf(*root, PoleStart);
    if (weight <= 0 || !right.Valid()) return start;
    Vec3 along = Normalize(Way(start, grip));
    auto hold = [&](VaelGloveArm& arm, DVec3 at) {
        Grip(arm, {.at = at, .across = along, .palm = Way(arm.upper->ExactPosition(), at)}, weight);
    };
    hold(right, start);
    if (left.Valid()) hold(left, start + DVec3(along * LeftAlong));
    return start;
}

void VaelToolHoldPose::Hold(DVec3 grip, Vec3 axis, float weight) {
    if (weight > 0 && right.Valid())
        Grip(right, {.at = grip, .across = axis, .palm = Way(right.upper->ExactPosition(), grip)}, weight);
}
