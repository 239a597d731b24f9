#include "rules/robots/RobotSpec.h"
#include "engine/maths/Scalar.h"

namespace {

/// The apothem (from the middle to a flat side) of the hexagon round 0 whose edge passes through a point. The
/// hexagon has flat sides ahead and behind.
float HexDistance(Vec2 point) {
    return std::max(std::abs(point.y), 0.8660254f * std::abs(point.x) + 0.5f * std::abs(point.y));
}

} // namespace

float RobotSpec::BaseHeightAt(Vec2 point) const {
    float inset = apothem - HexDistance(point);
    return inset < 0 ? -1 : Lerp(EdgeHeight, deck, inset / ramp);
}
