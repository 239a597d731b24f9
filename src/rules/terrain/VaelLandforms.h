#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/terrain/CellIndex.h"
#include "rules/terrain/GroundWeights.h"
#include <limits>

struct VaelSettings;

/// The large landforms of the world: one impact basin with its peaks, ranges of mountains, rilles, wrinkle
/// ridges and the dark plains. Placed once by `LandformPlacer` and only read afterwards, from any thread.
/// Positions are metres from the world's centre, on the ball of the world's radius.
class VaelLandforms {
public:
    struct Peak {
        Vec3 center;
        float radius, height, phase; ///< the phase tells the noises of the peaks apart
    };

    /// A rille, cut into the ground, or a wrinkle ridge, raised from it.
    struct Path {
        bool ridge = false;
        float halfWidth = 0, height = 0, total = 0, phase = 0;
        float asymmetry = 1; ///< how wide its steep side is against the other
        std::vector<Vec3> points;
    };

    static constexpr int MaxPaths = 16;

    explicit VaelLandforms(const VaelSettings& settings);

    /// The height of all landforms at a position; raises the weights and sets `mare`.
    float Sample(Vec3 p, GroundWeights& weights) const;
    float Height(Vec3 p) const;

    /// How much a position belongs to a dark plain, 0 to 1.
    float Mare(Vec3 p) const;
    /// The peaks alone, without their rough surface.
    float MountainHeight(Vec3 p) const;
    /// Whether a crater of this size would keep off the basin and every peak.
    bool Clear(Vec3 centre, float craterRadius) const;
    /// The distance to the basin's centre in radii of the basin; the largest float when there is none.
    float BasinReach(Vec3 position) const;

    /// Metres along the ground from the north pole that are kept free for the spawn valley.
    static float SpawnReserve(const VaelSettings& settings);

    std::span<const Peak> Peaks() const { return peaks; }
    std::span<const Path> Paths() const { return paths; }
    Vec3 BasinCenter() const { return basinCenter; }
    float BasinRadius() const { return basinRadius; } ///< 0 when there is no basin
    float Reserved() const { return reserved; }       ///< the `SpawnReserve` of these settings

    /// Where the noise of the dark plains lies, for the ground's shader.
    int32_t ProvinceSeed() const { return seed + 41; }
    Vec3 ProvinceOffset() const { return provinceOffset; }

private:
    friend class LandformPlacer;

    /// A straight piece of a path, `start` metres from the path's first point.
    struct Segment {
        Vec3 a, b;
        float start, length;
        int path;
    };

    float Mountains(Vec3 p, GroundWeights& weights) const;
    float Basin(Vec3 p, GroundWeights& weights) const;
    float Channels(Vec3 p, GroundWeights& weights) const;
    float ChannelShape(int path, float distance, float along, float side, GroundWeights& weights) const;

    float radius;
    float scale;  ///< of all lengths, for worlds of another size
    float relief; ///< of all heights
    int32_t seed;
    float reserved;
    Vec3 provinceOffset, detailOffset; ///< of the noises of the dark plains and of the basin's edge

    Vec3 basinCenter;
    float basinRadius = 0, basinDepth = 0, basinRim = 0;
    std::vector<Peak> peaks;
    std::vector<Path> paths;
    std::vector<Segment> segments;
    CellIndex peakIndex{160}, segmentIndex{96};
};
