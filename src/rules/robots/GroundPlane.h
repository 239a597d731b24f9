#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "rules/places/MoonPlace.h"

/// A flat map of the ground round a place, in metres to the right and ahead. A straight line on it is the
/// shortest path on the moon, too. Accurate for a few hundred metres.
class GroundPlane {
public:
    GroundPlane() = default;
    /// `radius` is the distance from the moon's centre to the ground at that place.
    GroundPlane(const MoonPlace& origin, float radius)
        : up(origin.up), right(origin.Right()), ahead(origin.ahead), radius(radius) {}

    /// Returns where a point, or a direction from the moon's centre, is on the map.
    Vec2 Flat(Vec3 point) const {
        float height = std::max(Dot(point, up), 0.5f * Length(point));
        return Vec2(Dot(point, right), Dot(point, ahead)) * (radius / height);
    }
    Vec3 Direction(Vec2 at) const { return Normalize(up + (right * at.x + ahead * at.y) / radius); }
    /// Turns a direction along the ground into one on the map, of length 1.
    Vec2 Way(Vec3 way) const { return Normalize(Vec2(Dot(way, right), Dot(way, ahead))); }

private:
    Vec3 up{0, 1, 0}, right{1, 0, 0}, ahead{0, 0, 1};
    float radius = 1;
};
