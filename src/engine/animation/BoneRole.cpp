#include "engine/animation/BoneRole.h"

namespace engine {

std::string_view BoneName(BoneRole role) {
    // clang-format off
    static constexpr std::string_view Names[] = {
        "Hips", "Spine", "Chest", "UpperChest", "Neck", "Head",
        "Shoulder.L", "UpperArm.L", "LowerArm.L", "Hand.L", "Shoulder.R", "UpperArm.R", "LowerArm.R", "Hand.R",
        "UpperLeg.L", "LowerLeg.L", "Foot.L", "Toes.L", "UpperLeg.R", "LowerLeg.R", "Foot.R", "Toes.R",
        "Thumb1.L", "Thumb2.L", "Thumb3.L", "Index1.L", "Index2.L", "Index3.L", "Middle1.L", "Middle2.L", "Middle3.L",
        "Ring1.L", "Ring2.L", "Ring3.L", "Little1.L", "Little2.L", "Little3.L",
        "Thumb1.R", "Thumb2.R", "Thumb3.R", "Index1.R", "Index2.R", "Index3.R", "Middle1.R", "Middle2.R", "Middle3.R",
        "Ring1.R", "Ring2.R", "Ring3.R", "Little1.R", "Little2.R", "Little3.R"};
    // clang-format on
    static_assert(std::size(Names) == size_t(BoneRole::Count));
    return Names[int(role)];
}

} // namespace engine
