#include "rules/terrain/VaelStationFloors.h"
#include "rules/terrain/VaelSpawnCrater.h"

#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"
#include <limits>

namespace {

using Sites = VaelStationSites;
constexpr float NearCosine = 0.9f; // of an angle: a site farther away than this is ignored

float Arc(Vec3 direction, Vec3 axis) {
    return float(exact::Atan2(Length(Cross(direction, axis)), Dot(direction, axis)));
}

/// The mean height of the ground at a site's centre and on three rings round it.
float MeanHeight(Vec3 axis, float radius, FunctionRef<float(Vec3)> natural) {
    constexpr int Rings = 3, Points = 12;
    Vec3 east = sphere::Tangent(axis), north = Cross(axis, east);
    float sum = natural(axis);
    for (int ring = 1; ring <= Rings; ring++) {
        float away = Sites::AverageRadius / Rings * float(ring) / radius;
        for (int point = 0; point < Points; point++) {
            float angle = float(point) * (2 * Pi) / Points;
            sum += natural(Normalize(axis + (east * sphere::Cos(angle) + north * sphere::Sin(angle)) * away));
        }
    }
    return sum / (Rings * Points + 1);
}

} // namespace

VaelStationFloors::VaelStationFloors(const VaelSettings& settings, FunctionRef<float(Vec3)> natural)
    : settings(settings), edge(std::max(settings.spawnCraterFloorRadius, VaelSpawnCrater::SmallestFloor)) {
    float carved = (edge + Sites::Blend + Sites::RimFade) / settings.radius + 0.001f;
    carvedCosine = std::max(NearCosine, sphere::Cos(std::min(carved, Pi)));
    for (size_t i = 0; i < axes.size(); i++) {
        axes[i] = Sites::Others[i].Axis();
        floors[i] = MeanHeight(axes[i], settings.radius, natural) - Sites::Depth;
    }
}

float VaelStationFloors::StationCraters(Vec3 d, float natural, GroundWeights& weights) const {
    if (!settings.spawnCraterEnabled) return natural;
    size_t site = 0;
    while (site < axes.size() && Dot(d, axes[site]) <= carvedCosine) site++;
    if (site == axes.size()) return natural;

    float arc = Arc(d, axes[site]) * settings.radius, rim = edge + Sites::Blend;
    if (arc >= rim + Sites::RimFade) return natural;
    // The floor is a plane at right angles to the axis, not a piece of the ball.
    float flat = (settings.radius + floors[site]) / Dot(d, axes[site]) - settings.radius;
    if (arc <= edge) {
        weights = {};
        return flat;
    }
    float rimTop = natural + Sites::RimHeight;
    if (arc <= rim) {
        float t = Smoothstep((arc - edge) / Sites::Blend);
        weights.mare *= t;
        weights.talus *= t;
        weights.crater = std::max(t * weights.crater, 0.35f * sphere::Sin(t * Pi));
        weights.rim = std::max(t * weights.rim, t * t);
        return Lerp(flat, rimTop, t);
    }
    float t = Smoothstep((arc - rim) / Sites::RimFade);
    weights.rim = std::max(weights.rim, 1 - t);
    return Lerp(rimTop, natural, t);
}

float VaelStationFloors::StationDistance(Vec3 direction) const {
    float nearest = std::numeric_limits<float>::infinity();
    if (!settings.spawnCraterEnabled) return nearest;
    Vec3 d = Normalize(direction);
    for (Vec3 axis : axes)
        if (Dot(d, axis) > NearCosine) nearest = std::min(nearest, Arc(d, axis) * settings.radius);
    return nearest;
}
