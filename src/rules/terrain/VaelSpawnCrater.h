#pragma once
#include "Game.h"
#include "engine/maths/Random.h"
#include "rules/terrain/GroundWeights.h"
#include <array>

struct VaelSettings;

/// The place where players start, carved round the north pole: the flat floor of the base, round it a valley
/// with mounds and craters, and then a ring of mountains with one low pass. An `arc` is a distance from the
/// pole in metres along the ground, an `azimuth` an angle in radians from +x towards +z.
class VaelSpawnCrater {
public:
    static constexpr float SmallestFloor = 40; ///< least radius in metres of a station's flat floor

    /// The valley's wall in one direction from the pole.
    struct Wall {
        float pass = 0;                        ///< 1 in the pass, fading to 0 on both sides of it
        float inner = 0, crest = 0, outer = 0; ///< arcs of its inner foot, its top and its outer foot
        float crestHeight = 0;
    };

    /// Places the mounds with numbers from `random`. `reference` is the height of the ground at the pole
    /// before craters.
    VaelSpawnCrater(const VaelSettings& settings, Vec3 noiseOffset, SeededRandom& random, float reference);

    Wall ValleyWall(float azimuth) const;

    /// The height in a direction once the valley is carved, but without its mounds. Before, it is
    /// `foundation` plus `craters`.
    float SpawnValley(Vec3 direction, float foundation, float craters, GroundWeights& weights) const;
    /// Lets the dark plains and the debris of steep flanks fade out towards the pole.
    void FadePlains(Vec3 direction, GroundWeights& weights) const;
    /// The height that the low mounds and hollows round the base add to the ground.
    float ApronHeight(Vec3 direction, GroundWeights& weights) const;

private:
    struct Mound {
        float x, z, radius, height; ///< a negative height is a hollow
    };

    float ValleySummits(float azimuth) const;
    float ValleyPass(float azimuth) const;
    float WallHeight(Vec3 direction, float arc, float azimuth, const Wall& wall, float ground,
                     GroundWeights& weights) const;

    const VaelSettings& settings;
    Vec3 offset;
    float reference;
    float floorRadius;
    float reserve;       ///< the valley changes no ground beyond this arc
    float reserveCosine; ///< of that arc's angle; a direction with a lower `y` lies beyond it
    std::array<Mound, 10> mounds;
};
