#pragma once
#include "engine/maths/Vector.h"
#include <algorithm>

namespace engine {

/// A box that is aligned with the axes. It starts empty, and grows to hold every point and box added to it.
struct Bounds {
    Vec3 low{1e30f}, high{-1e30f};

    static Bounds Around(Vec3 centre, Vec3 size) { return {centre - size * 0.5f, centre + size * 0.5f}; }

    bool Empty() const { return low.x > high.x; }
    Vec3 Centre() const { return (low + high) * 0.5f; }
    Vec3 Size() const { return high - low; }
    Vec3 Extents() const { return (high - low) * 0.5f; }

    void Add(Vec3 point) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    void Add(const Bounds& box) {
        low = glm::min(low, box.low);
        high = glm::max(high, box.high);
    }
    void Grow(float metres) {
        low -= metres;
        high += metres;
    }

    bool Contains(Vec3 p) const {
        return p.x >= low.x && p.y >= low.y && p.z >= low.z && p.x <= high.x && p.y <= high.y &&
               p.z <= high.z;
    }
    bool Intersects(const Bounds& box) const {
        return low.x <= box.high.x && high.x >= box.low.x && low.y <= box.high.y && high.y >= box.low.y &&
               low.z <= box.high.z && high.z >= box.low.z;
    }
    Vec3 ClosestPoint(Vec3 p) const { return glm::clamp(p, low, high); }
    float DistanceSquared(Vec3 p) const {
        Vec3 d = p - ClosestPoint(p);
        return Dot(d, d);
    }

    /// Returns the smallest aligned box that holds this one after the matrix has transformed it.
    Bounds Transformed(const Mat4& matrix) const;
};

/// A rectangle, given by its lower left corner and its size.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    float Right() const { return x + width; }
    float Top() const { return y + height; }
    Vec2 Centre() const { return {x + width / 2, y + height / 2}; }
    bool Contains(Vec2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    bool operator==(const Rect&) const = default;
};

} // namespace engine
