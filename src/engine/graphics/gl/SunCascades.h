#pragma once
#include "engine/graphics/FrameGatherer.h"

namespace engine {

struct GraphicsSettings;

/// The sun's shadow maps round a camera. Each covers a slice of the view, the nearest one with the finest
/// texels. The last one may cover the landscape beyond, where only large things cast shadows.
struct SunCascades {
    struct Cascade {
        Mat4 toClip;   ///< from positions relative to the eye, with reversed depth
        Mat4 toShadow; ///< the same, but to places in the map, 0 to 1
        /// Points are lifted off their surface by about this many metres before they are looked up: a texel,
        /// or more in the landscape's map.
        float lift;
        FrameGatherer::Volume volume; ///< decides what is drawn into the map
    };
    static constexpr int Most = 5;
    std::vector<Cascade> cascades;
    float end = 0; ///< metres from the eye up to which there are shadows

    /// `toSun` is the direction to the sun. Up to `landscape` metres away, large things still cast shadows.
    static SunCascades Make(const Camera& camera, Vec3 toSun, const GraphicsSettings& settings,
                            float landscape);
};

} // namespace engine
