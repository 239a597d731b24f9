#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"
#include "rules/map/VaelLandmarks.h"

#include <vector>

class VaelTerrain;

/// Where landmarks stand on the ground. Directions and points are relative to the world's centre. The places
/// decide where no dust lies, so all of it gives the same bits on every machine.
namespace landmark_ground {

constexpr float FlagKeepClear = 4; ///< metres free of building
constexpr float SiteKeepClear = 2; ///< the same, beyond a site's radius

/// Where a landmark stands: near its latitude and longitude, on ground that suits it.
Vec3 Settle(const VaelTerrain& terrain, const VaelLandmark& landmark);
/// A place within 15 m on which a flag can stand upright.
Vec3 GentleGround(const VaelTerrain& terrain, Vec3 direction);
/// The most level place within 15 m for a site of this radius.
Vec3 LevelGround(const VaelTerrain& terrain, Vec3 direction, float radius);

/// How the ground lies under a site.
struct Footprint {
    Vec3 centre, up;         ///< up leans with the ground, but no more than 12 degrees
    float low = 0, high = 0; ///< of the ground, in metres along `up` from the centre
};
/// `ground` gives the point of the ground under a place.
Footprint FootprintPlane(FunctionRef<Vec3(Vec3)> ground, Vec3 direction, float radius);

/// Some way along the ground that is the landmark's own. Its `degrees` follow from its id.
Vec3 Heading(Vec3 direction, float degrees);
float TurnOf(const VaelLandmark& landmark);

/// The place of a site's stake, beside it.
Vec3 StakeDirection(const VaelLandmark& site, Vec3 settled, float worldRadius);
/// The ground that a site takes, as directions: no dust lies there.
std::vector<Vec3> Outline(const VaelLandmark& site, Vec3 settled, float worldRadius);
/// Metres round a landmark in which nothing may be built.
float KeepClear(const VaelLandmark& landmark);

} // namespace landmark_ground
