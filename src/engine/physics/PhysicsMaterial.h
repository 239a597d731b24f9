#pragma once
#include <cstdint>

namespace engine {

/// How the friction or bounce of two touching surfaces is combined into one value. If their materials name
/// different methods, the one listed later here applies.
enum class Combine : uint8_t { Average, Minimum, Multiply, Maximum };

/// How a collider's surface grips and bounces. A plain value that each collider keeps.
struct PhysicsMaterial {
    float dynamicFriction = 0.6f; ///< coefficient while the surfaces slide
    float staticFriction = 0.6f;  ///< coefficient while they don't
    float bounce = 0;             ///< share of an impact's speed that is given back, 0 to 1
    Combine frictionCombine = Combine::Average, bounceCombine = Combine::Average;

    bool operator==(const PhysicsMaterial&) const = default;
};

} // namespace engine
