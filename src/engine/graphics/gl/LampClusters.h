#pragma once
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/gl/GlFrameData.h"

#include <array>
#include <limits>
#include <map>
#include <tuple>
#include <vector>

namespace engine {

class Camera;
class Light;

/// The lamps of a view, sorted into cells of its volume, so that a pixel looks only at those that can reach
/// it.
class LampClusters {
public:
    static constexpr uint32_t Across = 16, High = 9, Deep = 24;

    struct Suns {
        uint32_t mask = 0;  ///< of all suns together
        float daylight = 0; ///< how much they outshine lamps on open ground, 0 to 1
    };
    LampClusters() = default;
    explicit LampClusters(Suns suns) : suns(suns) {}
    /// Finds the most important lamps that reach into the view.
    void Gather(const Camera& camera, Suns suns);
    /// With software rendering: what may shine on a thing.
    struct ThingLight {
        int way = 0;          ///< a `ViewWay`
        uint16_t lampSet = 0; ///< index in `sets`; means nothing with `OneLamp` or `NoLamp`
    };
    ThingLight LightOn(const GatheredItem& item);
    std::vector<LampSet> sets;

    /// With software rendering: the nearest lamp with `Light::besideEye`, usually the player's own. It isn't
    /// in `lamps`.
    LampData worn{};
    std::vector<LampData> lamps;
    /// A lamp's shadow map. Spots have one; lamps that shine in all directions have six.
    struct ShadowMap {
        int layer;
        Mat4 toClip; ///< from positions relative to the eye, with reversed depth
        FrameGatherer::Volume volume;
    };
    /// The shadow maps of the most important lamps that cast shadows.
    std::vector<ShadowMap> shadowMaps;
    static constexpr int MostSpots = 4, MostRound = 2, MostLayers = MostSpots + 6 * MostRound;
    std::vector<Mat4> toSpots; ///< from positions relative to the eye to places in the spots' maps
    /// For each cell, where its lamps begin in `inCells`, and how many there are.
    std::vector<glm::uvec2> cells;
    std::vector<uint32_t> inCells;
    float depthScale = 0, depthOffset = 0; ///< slice = log2(depth) · scale + offset

private:
    Suns suns;
    struct Ball {
        Vec3 centre;
        float radius;
    };
    void AddShadow(const Light& light, Vec3 position, LampData& data);
    void AddMap(const Light& light, Vec3 position, const Mat3& axes, float spread, int layer);
    int roundShadows = 0;
    void Sort(const Camera& camera, const std::vector<Ball>& seen);
    struct Counts {                                       // where a lamp's light still counts
        float part = 1;                                   ///< up to this share of the lamp's range
        float within = std::numeric_limits<float>::max(); ///< up to this many metres from the eye
    };
    bool Reach(const GatheredItem& item, Counts counts) const;
    std::vector<Ball> balls; // round the space that each lamp lights, relative to the eye
    struct SetFor {          // things share a `LampSet` if all of this is the same for them
        uint32_t mask;
        size_t most;
        bool inRoom, largeFaces;
        uint64_t seen = ~0ull; ///< see `SeenOn`
        bool operator==(const SetFor&) const = default;
    };
    std::vector<SetFor> setsFor;
    /// Returns a bit for each of the first 64 lamps: whether it may light the part of a thing that the eye
    /// sees. All bits are set if finding that out isn't worth the time, as for small things.
    uint64_t SeenOn(const GatheredItem& item, Counts counts) const;
    /// Removes from `unseen` the lamps that shine on the part of a triangle that is in view.
    void LookAt(Vec3 a, Vec3 b, Vec3 c, Vec3 face, Counts counts, uint64_t& unseen) const;
    std::array<Vec4, 6> view{}; // the planes that bound the view, relative to the eye
    /// Whether the item has triangles so large that a lamp's light differs clearly between their corners.
    bool HasLargeFaces(const GatheredItem& item);
    struct Edge { // the longest edge of a part at a level of detail
        uint64_t mesh = 0;
        uint32_t vertices = 0, indices = 0; ///< revisions of the mesh for which it was measured
        float length = 0;
    };
    std::map<std::tuple<uint32_t, uint16_t, uint8_t>, Edge> edges;
    LampSet MakeSet(const SetFor& things) const;
};

} // namespace engine
