#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/terrain/CellIndex.h"
#include "rules/terrain/GroundWeights.h"
#include <limits>

struct VaelSettings;

/// The large landforms of the world: one impact basin with its peaks, ranges of mountains, rilles, wrinkle
/// ridges and the dark plains. `LandformPlacer` places them once; afterwards any thread may read them.
/// Positions are in metres from the world's centre, at a distance of the world's radius.
class VaelLandforms {
public:
    struct Peak {
        Vec3 center;
        float radius, height, phase; ///< `phase` gives each peak a surface of its own
    };

    /// A rille, cut into the ground, or a wrinkle ridge, raised from it.
    struct Path {
        bool ridge = false;
        float halfWidth = 0, height = 0, total = 0, phase = 0;
        float asymmetry = 1; ///< width of a ridge's steep side, as a share of the other's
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
    /// Whether a crater of this size would keep its distance from the basin and all peaks.
    bool Clear(Vec3 centre, float craterRadius) const;
    /// The distance to the basin's centre in radii of the basin; the largest float when there is none.
    float BasinReach(Vec3 position) const;

    /// Metres along the ground from the north pole that are kept free of mountains, rilles and ridges, for
    /// the place where players start.
    static float SpawnReserve(const VaelSettings& settings);

    std::span<const Peak> Peaks() const { return peaks; }
    std::span<const Path> Paths() const { return paths; }
    Vec3 BasinCenter() const { return basinCenter; }
    float BasinRadius() const { return basinRadius; } ///< 0 when there is no basin
    float Reserved() const { return reserved; }       ///< the `SpawnReserve` of these settings

    /// The seed and offset of the noise that makes the dark plains.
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
    float scale;  ///< factor for lengths: 1 for a radius of 2,000 m
    float relief; ///< factor for heights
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
