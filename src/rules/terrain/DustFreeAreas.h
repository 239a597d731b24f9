#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <span>
#include <vector>

/// Polygons on the ground that never carry dust: under the base's own foundations and the stations. They must
/// be convex; near ones are grouped, so that most places are told apart by a few comparisons.
class DustFreeAreas {
public:
    DustFreeAreas() = default;
    /// Each polygon is its corners in order, as positions or directions from the world's centre.
    DustFreeAreas(std::span<const std::vector<Vec3>> polygons, float worldRadius);

    bool Contains(Vec3 direction) const;

    /// Whether a direction passes between the corners of a convex polygon.
    static bool InsideHex(std::span<const Vec3> corners, Vec3 direction);

private:
    struct Cap {
        Vec3 centre;
        float cosine; ///< no direction farther away than this lies inside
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
