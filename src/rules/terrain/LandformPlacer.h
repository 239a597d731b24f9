#pragma once
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "rules/terrain/VaelLandforms.h"

/// Places the large landforms when `VaelLandforms` is constructed. All decisions draw from the same random
/// numbers, so a draw that is added, dropped or moved makes a different moon.
class LandformPlacer {
public:
    LandformPlacer(VaelLandforms& land, const VaelSettings& settings);
    void Place();

private:
    using Peak = VaelLandforms::Peak;
    using Path = VaelLandforms::Path;

    float Draw() { return random.NextFloat(); }
    float Draw(float low, float high) { return Lerp(low, high, Draw()); }
    Vec3 DrawOffset(float size);
    Vec3 DrawHeading(Vec3 at);

    void PlaceBasin();
    void AddPeak(Vec3 direction, float height, float spread);

    void PlaceMountains();
    bool PlaceRange(int number);
    bool StartRange(int number, Vec3& start, Vec3& heading);
    std::vector<Peak> TraceRange(Vec3 start, Vec3 heading, float length, float highest);
    void PlaceIsolatedPeaks();
    bool PeakFits(Vec3 direction, float peakRadius, size_t among) const;

    void PlaceRilles();
    void PlaceRidges();
    void SetRidge(Path& path);
    bool PathBlocked(Vec3 direction, bool ridge) const;
    /// Lets a path wander from a start until it is blocked, `keep` returns false for a place, or it has
    /// `steps` points.
    template <class Keep>
    Path Trace(int steps, bool ridge, Keep&& keep, Vec3 start, Vec3 heading, float wiggle, float drift);

    void IndexPeaks();
    void IndexPaths();

    float PoleArc(Vec3 direction) const; ///< metres along the ground from the north pole

    VaelLandforms& land;
    const VaelSettings& settings;
    SeededRandom random;
    const float radius, scale, relief;
    const float highest;       ///< metres that the tallest mountains reach, roughly
    std::vector<Vec3> anchors; ///< ranges after the first are placed far from these directions
};
