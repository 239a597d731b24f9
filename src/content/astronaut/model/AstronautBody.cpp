#include "content/astronaut/model/AstronautBody.h"

namespace astronaut {
namespace {

constexpr Vec3 Between(Vec3 a, Vec3 b, float share) { return a + (b - a) * share; }

constexpr Vec3 Twist1 = Between(LowerArm, Hand, 0.3f), Twist2 = Between(LowerArm, Hand, 0.65f);

// clang-format off
constexpr Bone All[] = {
    {"Hips", nullptr, Hips},
    {"Spine", "Hips", Spine},
    {"Chest", "Spine", Chest},
    {"Neck", "Chest", Neck},
    {"Head", "Neck", Head},
    {"CC_Base_Head", "Head", Helmet}, // the helmet's middle; the game finds it by this name

    {"Shoulder.R", "Chest", Shoulder},
    {"UpperArm.R", "Shoulder.R", UpperArm},
    {"LowerArm.R", "UpperArm.R", LowerArm},
    {"CC_Base_R_ForearmTwist01", "LowerArm.R", Twist1},
    {"CC_Base_R_ForearmTwist02", "CC_Base_R_ForearmTwist01", Twist2},
    {"Hand.R", "LowerArm.R", Hand},
    {"Index1.R", "Hand.R", Index},
    {"Middle1.R", "Hand.R", Knuckle},
    {"Little1.R", "Hand.R", Little},

    {"Shoulder.L", "Chest", Left(Shoulder)},
    {"UpperArm.L", "Shoulder.L", Left(UpperArm)},
    {"LowerArm.L", "UpperArm.L", Left(LowerArm)},
    {"CC_Base_L_ForearmTwist01", "LowerArm.L", Left(Twist1)},
    {"CC_Base_L_ForearmTwist02", "CC_Base_L_ForearmTwist01", Left(Twist2)},
    {"Hand.L", "LowerArm.L", Left(Hand)},
    {"Index1.L", "Hand.L", Left(Index)},
    {"Middle1.L", "Hand.L", Left(Knuckle)},
    {"Little1.L", "Hand.L", Left(Little)},

    {"UpperLeg.R", "Hips", UpperLeg},
    {"LowerLeg.R", "UpperLeg.R", LowerLeg},
    {"Foot.R", "LowerLeg.R", Foot},
    {"Toes.R", "Foot.R", Toes},
    {"UpperLeg.L", "Hips", Left(UpperLeg)},
    {"LowerLeg.L", "UpperLeg.L", Left(LowerLeg)},
    {"Foot.L", "LowerLeg.L", Left(Foot)},
    {"Toes.L", "Foot.L", Left(Toes)},
};
// clang-format on

} // namespace

std::span<const Bone> Bones() { return All; }

} // namespace astronaut
