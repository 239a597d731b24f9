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
        float daylight = 0; ///< on open ground: 1 where it outshines all but near lamps
    };
    LampClusters() = default;
    explicit LampClusters(Suns suns) : suns(suns) {}
    /// Finds the lamps that reach into the view.
    void Gather(const Camera& camera, Suns suns);
    /// Where the processor draws: what may shine on a thing.
    struct ThingLight {
        int way = 0;          ///< a `ViewWay`
        uint16_t lampSet = 0; ///< its number, unless no lamp reaches the thing
    };
    ThingLight LightOn(const GatheredItem& item);
    std::vector<LampSet> sets;

    LampData worn{}; ///< the lamp at the player's eye, where the processor draws: it isn't among the others
    std::vector<LampData> lamps;
    /// A map of what stands in a lamp's way. Spots have one; lamps that shine to all sides have six.
    struct ShadowMap {
        int layer;
        Mat4 toClip; ///< from positions relative to the eye, with reversed depth
        FrameGatherer::Volume volume;
    };
    /// The maps of the most important lamps that should throw shadows.
    std::vector<ShadowMap> shadowMaps;
    static constexpr int MostSpots = 4, MostRound = 2, MostLayers = MostSpots + 6 * MostRound;
    std::vector<Mat4> toSpots;     ///< from positions relative to the eye to places in the spots' maps
    std::vector<glm::uvec2> cells; ///< first of `inCells`, and how many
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
    struct Counts {     // what light of lamps on a thing is bright enough to be seen
        float part = 1; ///< of how far they shine
        float within = std::numeric_limits<float>::max(); ///< metres from the eye
    };
    bool Reach(const GatheredItem& item, Counts counts) const;
    std::vector<Ball> balls; // round what each lamp reaches, relative to the eye
    struct SetFor {          // such things share a set
        uint32_t mask;
        size_t most;
        bool inRoom, largeFaces;
        uint64_t seen = ~0ull; ///< see `SeenOn`
        bool operator==(const SetFor&) const = default;
    };
    std::vector<SetFor> setsFor;
    /// Of the first 64 lamps, those that may light what the eye sees of a building or the ground.
    uint64_t SeenOn(const GatheredItem& item, Counts counts) const;
    /// Takes from the unseen lamps those that shine on a triangle.
    void LookAt(Vec3 a, Vec3 b, Vec3 c, Vec3 face, Counts counts, uint64_t& unseen) const;
    std::array<Vec4, 6> view{}; // its planes
    /// Whether light changes between the corners of its triangles.
    bool HasLargeFaces(const GatheredItem& item);
    struct Edge { // the longest one of a part at a level of detail
        uint64_t mesh = 0;
        uint32_t vertices = 0, indices = 0; ///< its revisions
        float length = 0;
    };
    std::map<std::tuple<uint32_t, uint16_t, uint8_t>, Edge> edges;
    LampSet MakeSet(const SetFor& things) const;
};

} // namespace engine
