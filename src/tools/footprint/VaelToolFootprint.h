#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <span>
#include <vector>

/// The ground that a tool's head covers on its way from one point to the next: a rectangle with rounded corners,
/// swept along the stroke and turning with the tool. It is laid out in the plane that touches the moon at the
/// stroke's middle, in metres, with x along the head's width. Never changes once built.
class VaelToolFootprint {
public:
    /// A part of the way on which the head turns by no more than 10°: convex, counter-clockwise, and smaller than
    /// the ground it covers by the corner radius on every side.
    struct Hull {
        int count = 0;
        Vec2 points[8];
        Vec2 normals[8];  ///< outwards, of the edge from each point to the next
        float offsets[8]; ///< how far along its normal each edge lies
    };

    /// `from` and `to` are unit directions from the moon's centre; the sides point to the head's right edge there, at
    /// any length. The head's size and the moon's radius are metres.
    VaelToolFootprint(Vec3 from, Vec3 to, Vec3 fromRight, Vec3 toRight, float width, float depth,
                      float vaelRadius);

    /// The radius of a head's rounded corners.
    static float CornerRadius(float width, float depth);

    /// A point of a head's outline, seen from its middle, with its outward normal: `index` runs counter-clockwise
    /// from the right front corner through four corners of `segmentsPerCorner` (at least 2) points each.
    static Vec2 BoundaryPoint(float width, float depth, int index, int segmentsPerCorner, Vec2& outward);

    /// Where a unit direction meets the plane.
    Vec2 Project(Vec3 direction) const;

    /// Metres from a point of the plane to the footprint's outline, negative inside. From `cap` on, any value that is
    /// at least `cap` may come back instead: it is found much faster.
    float SignedDistance(Vec2 point, float cap) const;
    float SignedDistance(Vec3 direction, float cap) const { return SignedDistance(Project(direction), cap); }

    /// The unit directions of a hull's corners.
    std::vector<Vec3> HullDirections(int hull) const;

    int HullCount() const { return int(hulls.size()); }
    std::span<const Hull> Hulls() const { return hulls; }
    float Corner() const { return corner; }
    Vec3 Origin() const { return origin; }
    Vec3 AxisX() const { return x; }
    Vec3 AxisY() const { return y; }

private:
    Vec3 origin, x, y;
    float radius, corner;
    std::vector<Hull> hulls;
    Vec2 low, high; ///< bounds of all hulls
};
