#pragma once
#include "Game.h"
#include "engine/tasks/Parallel.h"
#include "rules/capsules/VaelStationSites.h"
#include "rules/terrain/GroundWeights.h"

struct VaelSettings;

/// The flat floors with a low rim that carry the copies of the collector, one for each of
/// `VaelStationSites::Others`. Worlds without a spawn crater have none.
class VaelStationFloors {
public:
    /// `natural` is the height of the ground in a direction before anything was carved for players.
    VaelStationFloors(const VaelSettings& settings, FunctionRef<float(Vec3)> natural);

    /// Returns the height of the ground in a direction; without the stations, it would be `natural`. Sets all
    /// weights to 0 on a floor.
    float StationCraters(Vec3 direction, float natural, GroundWeights& weights) const;
    float StationFloor(int site) const { return floors[size_t(site)]; }
    /// Metres along the ground to the middle of the nearest floor; infinite when all are far away, or if
    /// there are none.
    float StationDistance(Vec3 direction) const;

private:
    const VaelSettings& settings;
    float edge;         ///< radius of the flat floors
    float carvedCosine; ///< of an angle: farther from a station's centre, the ground isn't changed
    std::array<Vec3, VaelStationSites::Others.size()> axes;
    std::array<float, VaelStationSites::Others.size()> floors;
};
