#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <vector>

/// The ground that a tool's head covers on its path from one point to the next: a rectangle with rounded
/// corners, swept along the stroke and turning with the tool. It is laid out in the plane that touches the
/// moon at the stroke's middle, in metres, with x along the head's width at the end. Never changes once
/// built.
class VaelToolFootprint {
public:
    /// `from` and `to` are unit directions from the moon's centre. `fromRight` and `toRight` point to the
    /// head's right edge there; their length doesn't matter. The head's size and the moon's radius are in
    /// metres.
    VaelToolFootprint(Vec3 from, Vec3 to, Vec3 fromRight, Vec3 toRight, float width, float depth,
                      float vaelRadius);

    /// The ground within `reach` metres of a straight line, for a round brush.
    static VaelToolFootprint Round(Vec3 from, Vec3 to, float reach, float vaelRadius);

    /// The radius of a head's rounded corners.
    static float CornerRadius(float width, float depth);

    /// A point of a head's outline, seen from its middle, with its outward normal: `index` runs
    /// counter-clockwise from the right front corner through four corners of `segmentsPerCorner` (at least 2)
    /// points each.
    static Vec2 BoundaryPoint(float width, float depth, int index, int segmentsPerCorner, Vec2& outward);

    /// One side of a hull, from `from` along `side` for `length` metres; the normal points outwards.
    struct Edge {
        Vec2 from, side, normal;
        float length;
    };
    /// A stretch of the stroke in which the head turns by no more than 10°. It is convex, its edges run
    /// counter-clockwise, and on every side it is smaller than the ground it covers by the corner radius.
    struct Hull {
        int count = 0;
        Edge edges[8];
    };
    const std::vector<Hull>& Hulls() const { return hulls; }

    /// Metres from a point of the plane to the footprint's outline, negative inside.
    float SignedDistance(Vec2 point) const;

    /// The unit direction of a point of the plane.
    Vec3 Direction(Vec2 point) const { return Normalize(origin + (x * point.x + y * point.y) / radius); }

    float Corner() const { return corner; } ///< radius of the rounded corners, in metres
    /// The direction of the stroke's middle.
    Vec3 Middle() const { return origin; }
    /// Metres from the stroke's middle to the farthest point of the footprint.
    float Reach() const;
    /// The plane's axes: a unit direction d has the coordinates (d · x, d · y) times the moon's radius.
    Vec3 AxisX() const { return x; }
    Vec3 AxisY() const { return y; }

private:
    static Hull HullAround(Vec2 (&points)[8]);

    VaelToolFootprint(Vec3 from, Vec3 to, Vec3 fromRight, Vec3 toRight, Vec2 halfSize, float corner,
                      float vaelRadius);
    Vec2 Project(Vec3 direction) const { return Vec2(Dot(direction, x), Dot(direction, y)) * radius; }

    Vec3 origin, x, y;
    float radius, corner;
    std::vector<Hull> hulls;
};
