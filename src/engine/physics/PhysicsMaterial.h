#pragma once
#include <cstdint>

namespace engine {

/// How the values of two surfaces that touch become one. If they ask for different ways, the later one here
/// wins.
enum class Combine : uint8_t { Average, Minimum, Multiply, Maximum };

/// How a collider's surface grips and bounces. A plain value that each collider keeps.
struct PhysicsMaterial {
    float dynamicFriction = 0.6f; ///< while the surfaces slide
    float staticFriction = 0.6f;  ///< while they stand still
    float bounce = 0;             ///< 0 swallows the speed of an impact, 1 gives it all back
    Combine frictionCombine = Combine::Average, bounceCombine = Combine::Average;

    bool operator==(const PhysicsMaterial&) const = default;
};

} // namespace engine
