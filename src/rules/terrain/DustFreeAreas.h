#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <span>
#include <vector>

/// Convex polygons of ground that never has dust: under the stations, in front of their doors and at survey
/// sites. Polygons close to each other are grouped, so that a few comparisons are enough for most places.
class DustFreeAreas {
public:
    DustFreeAreas() = default;
    /// Each polygon is its corners in order, as positions or directions from the world's centre.
    DustFreeAreas(std::span<const std::vector<Vec3>> polygons, float worldRadius);

    bool Contains(Vec3 direction) const;

    /// Whether a direction from the world's centre, or the opposite one, passes through the convex polygon
    /// with these corners.
    static bool InsideHex(std::span<const Vec3> corners, Vec3 direction);

private:
    struct Cap {
        Vec3 centre;
        float cosine; ///< of the angle from `centre` beyond which everything is outside
    };
    struct Polygon {
        std::vector<Vec3> corners;
        Cap cap;
    };
    struct Group {
        Cap cap;
        std::vector<Polygon> polygons;
    };

    static bool Near(const Cap& cap, Vec3 direction) { return Dot(direction, cap.centre) >= cap.cosine; }

    std::vector<Group> groups;
};
