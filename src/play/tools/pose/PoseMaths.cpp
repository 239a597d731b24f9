#include "play/tools/pose/PoseMaths.h"
#include "engine/maths/Scalar.h"

void BendLimb(SceneObject& upper, SceneObject& lower, const SceneObject& tip, DVec3 target, Vec3 hint) {
    constexpr float Margin = 0.001f;
    DVec3 start = upper.ExactPosition();
    float a = Length(Way(upper, lower)), b = Length(Way(lower, tip));
    Vec3 way = Way(start, target), towards = Normalize(way);
    float reach = Clamp(Length(way), std::abs(a - b) + Margin, a + b - Margin);
    hint = Normalize(ProjectOnPlane(hint, towards));
    float along = (a * a - b * b + reach * reach) / (2 * reach),
          out = std::sqrt(std::max(0.0f, a * a - along * along));
    Vec3 joint = towards * along + hint * out;
    upper.SetRotation(FromTo(Way(upper, lower), joint) * upper.Rotation());
    lower.SetRotation(FromTo(Way(lower, tip), Way(lower.ExactPosition(), start + DVec3(towards * reach))) *
                      lower.Rotation());
}
