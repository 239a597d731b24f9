#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "rules/places/MoonPlace.h"

/// The ground round a place, laid flat: metres to its right and ahead. What is straight here is straight on
/// the moon. Good for some hundred metres.
class GroundPlane {
public:
    GroundPlane() = default;
    /// `radius`: from the moon's middle to the ground there.
    GroundPlane(const MoonPlace& origin, float radius)
        : up(origin.up), right(origin.Right()), ahead(origin.ahead), radius(radius) {}

    /// Where a point or direction from the moon's middle lies on it.
    Vec2 Flat(Vec3 point) const {
        float height = std::max(Dot(point, up), 0.5f * Length(point));
        return Vec2(Dot(point, right), Dot(point, ahead)) * (radius / height);
    }
    Vec3 Direction(Vec2 at) const { return Normalize(up + (right * at.x + ahead * at.y) / radius); }
    /// The part of a way that lies along the ground.
    Vec2 Way(Vec3 way) const { return Normalize(Vec2(Dot(way, right), Dot(way, ahead))); }

private:
    Vec3 up{0, 1, 0}, right{1, 0, 0}, ahead{0, 0, 1};
    float radius = 1;
};
