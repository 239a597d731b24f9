#include "play/tools/pose/VaelGloveArm.h"
#include "engine/animation/Skeleton.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/maths/Scalar.h"
#include "play/tools/pose/PoseMaths.h"

namespace {

/// Returns the given role if `left` is true, otherwise its counterpart on the right side.
BoneRole OnSide(BoneRole leftRole, bool left) {
    if (left) return leftRole;
    int sideways = leftRole >= BoneRole::LeftThumb1
                       ? int(BoneRole::RightThumb1) - int(BoneRole::LeftThumb1)
                       : int(BoneRole::RightShoulder) - int(BoneRole::LeftShoulder);
    return BoneRole(int(leftRole) + sideways);
}

} // namespace

SceneObject* VaelGloveArm::Bone(const SceneObject& model, BoneRole role) {
    Skeleton* skeleton = model.Get<Skeleton>();
    SceneObject* mapped = skeleton ? skeleton->Bone(role) : nullptr;
    return mapped ? mapped : model.FindDeep(BoneName(role));
}

VaelGloveArm::VaelGloveArm(const SceneObject& model, bool left) : left(left) {
    auto find = [&](BoneRole leftRole) { return Bone(model, OnSide(leftRole, left)); };
    SceneObject* index = find(BoneRole::LeftIndex1);
    SceneObject* little = find(BoneRole::LeftLittle1);
    if (!index || !little) return;
    upper = find(BoneRole::LeftUpperArm);
    lower = find(BoneRole::LeftLowerArm);
    hand = find(BoneRole::LeftHand);
    middle = find(BoneRole::LeftMiddle1);
    if (!Valid()) return;

    shoulder = find(BoneRole::LeftShoulder);
    if (shoulder != upper->Parent()) shoulder = nullptr;
    for (const char* twist : {"_ForearmTwist01", "_ForearmTwist02"}) {
        if (SceneObject* bone = model.FindDeep(std::string("CC_Base_") + (left ? "L" : "R") + twist))
            forearmTwist.push_back(bone);
    }
    palmOffset = hand->DirectionToLocal(Way(*hand, *middle));
    Vec3 across = Normalize(Way(*little, *index));
    gripBasis = Look(Normalize(palmOffset), hand->DirectionToLocal(across));
    FindFist(model);
    FindFingers(model, across);
}

void VaelGloveArm::FindFist(const SceneObject& model) {
    std::string_view ending = left ? "Fist.L" : "Fist.R";
    for (SkinnedRenderer* skin : model.AllInChildren<SkinnedRenderer>()) {
        if (!skin->mesh) continue;
        const auto& shapes = skin->mesh->Data().shapes;
        for (size_t i = 0; i < shapes.size(); i++) {
            if (!shapes[i].name.ends_with(ending)) continue;
            suit = skin;
            fistShape = int(i);
            return;
        }
    }
}

void VaelGloveArm::FindFingers(const SceneObject& model, Vec3 across) {
    for (BoneRole first : {BoneRole::LeftIndex1, BoneRole::LeftMiddle1, BoneRole::LeftRing1,
                           BoneRole::LeftLittle1, BoneRole::LeftThumb1}) {
        for (int joint = 0; joint < 3; joint++) {
            auto find = [&](int of) { return Bone(model, OnSide(BoneRole(int(first) + of), left)); };
            SceneObject* bone = find(joint);
            if (!bone) continue;
            SceneObject* next = joint < 2 ? find(joint + 1) : nullptr;
            Vec3 along = Normalize(next             ? Way(*bone, *next)
                                   : bone->Parent() ? Way(*bone->Parent(), *bone)
                                                    : Vec3(0));
            Vec3 axis = Normalize(Cross(along, Cross(along, across))) * (left ? -1.0f : 1.0f);
            fingers.push_back({bone, bone->LocalRotation(), bone->DirectionToLocal(axis),
                               first == BoneRole::LeftThumb1 ? -1 - joint : joint});
        }
    }
}

void VaelGloveArm::Close(float amount) const {
    if (suit) suit->SetShape(fistShape, Clamp01(amount) * 100);
}

void VaelGloveArm::Shrug(DVec3 target, float limit) const {
    constexpr float Easy = 0.97f; // share of the arm's length beyond which the shoulder helps
    // The shoulder turns as far as it may once the target is this many metres farther than that.
    constexpr float FullAt = 0.06f;
    if (!shoulder) return;
    float beyond = float(Distance(upper->ExactPosition(), target)) - Easy * (UpperLength() + LowerLength());
    if (beyond <= 0) return;
    Quat turn = FromTo(Way(*shoulder, *upper), Way(shoulder->ExactPosition(), target));
    turn = RotateTowards(Quat(1, 0, 0, 0), turn, Clamp01(beyond / FullAt) * limit);
    shoulder->SetRotation(turn * shoulder->Rotation());
}

Vec3 VaelGloveArm::Palm(Vec3 fingers, Vec3 across) const {
    return Normalize(left ? Cross(across, fingers) : Cross(fingers, across));
}

float VaelGloveArm::UpperLength() const { return Length(Way(*upper, *lower)); }
float VaelGloveArm::LowerLength() const { return Length(Way(*lower, *hand)); }
