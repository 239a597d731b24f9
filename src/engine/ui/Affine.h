#pragma once
#include "engine/maths/Vector.h"

namespace engine {

/// A movement, turn and scale in two dimensions: where the axes and the origin of one space lie in another.
struct Affine {
    Vec2 x{1, 0}, y{0, 1}, origin{0, 0};

    Vec2 Point(Vec2 p) const { return x * p.x + y * p.y + origin; }
    Vec2 Vector(Vec2 v) const { return x * v.x + y * v.y; }
    /// Applies `inner` first, then this one.
    Affine operator*(const Affine& inner) const {
        return {Vector(inner.x), Vector(inner.y), Point(inner.origin)};
    }
    /// All zero when a scale is zero.
    Affine Inverse() const;
    bool operator==(const Affine&) const = default;
};

} // namespace engine
