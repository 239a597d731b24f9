#pragma once
#include "Game.h"
#include "engine/maths/Random.h"
#include "rules/terrain/GroundWeights.h"
#include <array>

struct VaelSettings;

/// The place where players start, carved round the north pole: the flat floor of the base, a valley with
/// mounds and craters about it, and a ring of mountains with one low pass. Metres `arc` are along the ground
/// from the pole; an azimuth is the angle from +x towards +z, in radians.
class VaelSpawnCrater {
public:
    static constexpr float SmallestFloor = 40; ///< metres: of any crater with a building in it

    /// The valley's wall in one direction from the pole.
    struct Wall {
        float pass = 0;                        ///< 1 within the pass, 0 outside it
        float inner = 0, crest = 0, outer = 0; ///< arcs of its inner foot, its top and its outer foot
        float crestHeight = 0;
    };

    /// Draws the mounds from `random`. `reference` is the height of the ground at the pole before craters.
    VaelSpawnCrater(const VaelSettings& settings, Vec3 noiseOffset, SeededRandom& random, float reference);

    Wall ValleyWall(float azimuth) const;

    /// The height of a place of the ground. `foundation` and `craters` are what it would be without the
    /// valley.
    float SpawnValley(Vec3 direction, float foundation, float craters, GroundWeights& weights) const;
    /// Takes the plains and debris of the natural ground away towards the pole.
    void FadePlains(Vec3 direction, GroundWeights& weights) const;
    /// What the low mounds and hollows round the base add to it.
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
    float reserve;       ///< nothing is shaped beyond this arc from the pole
    float reserveCosine; ///< of its angle; directions up to it are left alone
    std::array<Mound, 10> mounds;
};
