#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"
#include "rules/map/VaelLandmarks.h"

#include <vector>

class VaelTerrain;

/// Where landmarks stand on the ground. Directions and points are relative to the world's centre. These
/// places decide which ground has no dust, so every function gives the same bits on every computer.
namespace landmark_ground {

// Metres in which nothing may be built: round a flag, and round the ground of a site. A site keeps at least
// `FlagKeepClear` free round its middle.
constexpr float FlagKeepClear = 4;
constexpr float SiteKeepClear = 2;

/// Where a landmark stands: near its latitude and longitude, on ground that suits it.
Vec3 Settle(const VaelTerrain& terrain, const VaelLandmark& landmark);
/// The place for a flag. Tries places up to 15 m away, and returns the first that is level enough, or else
/// the most level one.
Vec3 GentleGround(const VaelTerrain& terrain, Vec3 direction);
/// The place for a site of this radius. Tries places up to 15 m away, and returns the most level one, or one
/// that is nearly as level.
Vec3 LevelGround(const VaelTerrain& terrain, Vec3 direction, float radius);

/// How the ground lies under a site.
struct Footprint {
    Vec3 centre, up;         ///< up leans with the ground, but no more than 12 degrees
    float low = 0, high = 0; ///< lowest and highest ground, in metres along `up` from the centre
};
/// Measures the ground round a place. `ground` returns the point of the ground that lies in the same
/// direction from the world's centre as a given point.
Footprint FootprintPlane(FunctionRef<Vec3(Vec3)> ground, Vec3 direction, float radius);

/// The direction along the ground that is `degrees` clockwise from +y; near the poles, from +z.
Vec3 Heading(Vec3 direction, float degrees);
/// The direction in which a landmark faces, as `degrees` for `Heading`. It follows from the landmark's id.
float TurnOf(const VaelLandmark& landmark);

/// The direction of a site's stake, which stands beside the site.
Vec3 StakeDirection(const VaelLandmark& site, Vec3 settled, float worldRadius);
/// The corners of the dust-free ground under and round a site, as directions.
std::vector<Vec3> Outline(const VaelLandmark& site, Vec3 settled, float worldRadius);
/// Metres round a landmark's middle in which nothing may be built.
float KeepClear(const VaelLandmark& landmark);

} // namespace landmark_ground
