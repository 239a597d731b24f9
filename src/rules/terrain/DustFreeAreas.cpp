#include "rules/terrain/DustFreeAreas.h"
#include "rules/terrain/SphereSteps.h"

namespace {

// Metres along the ground. A polygon joins a group if its middle is this close to the middle of the group's
// first polygon.
constexpr float GroupReach = 300;

float NearestCosine(std::span<const Vec3> corners, Vec3 centre) {
    float cosine = 1;
    for (Vec3 corner : corners) cosine = std::min(cosine, Dot(centre, Normalize(corner)));
    return cosine;
}

} // namespace

DustFreeAreas::DustFreeAreas(std::span<const std::vector<Vec3>> polygons, float worldRadius) {
    float groupCosine = sphere::Cos(GroupReach / std::max(worldRadius, 1.0f));
    for (const std::vector<Vec3>& corners : polygons) {
        Vec3 sum(0);
        for (Vec3 corner : corners) sum += corner;
        Vec3 centre = Normalize(sum);
        auto joins = [&](const Group& group) {
            return Dot(group.polygons[0].cap.centre, centre) >= groupCosine;
        };
        auto group = std::find_if(groups.begin(), groups.end(), joins);
        if (group == groups.end()) group = groups.insert(group, Group{});
        group->polygons.push_back({corners, {centre, NearestCosine(corners, centre) - 1e-6f}});
    }
    for (Group& group : groups) {
        Vec3 sum(0);
        for (const Polygon& polygon : group.polygons)
            for (Vec3 corner : polygon.corners) sum += Normalize(corner);
        group.cap = {Normalize(sum), 1};
        for (const Polygon& polygon : group.polygons)
            group.cap.cosine =
                std::min(group.cap.cosine, NearestCosine(polygon.corners, group.cap.centre) - 1e-5f);
    }
}

bool DustFreeAreas::Contains(Vec3 direction) const {
    for (const Group& group : groups) {
        if (!Near(group.cap, direction)) continue;
        for (const Polygon& polygon : group.polygons)
            if (Near(polygon.cap, direction) && InsideHex(polygon.corners, direction)) return true;
    }
    return false;
}

bool DustFreeAreas::InsideHex(std::span<const Vec3> corners, Vec3 direction) {
    float side = 0;
    for (size_t i = 0; i < corners.size(); i++) {
        float distance = Dot(direction, Cross(corners[i], corners[(i + 1) % corners.size()]));
        if (i == 0)
            side = distance >= 0 ? 1 : -1;
        else if (distance * side < 0)
            return false;
    }
    return true;
}
