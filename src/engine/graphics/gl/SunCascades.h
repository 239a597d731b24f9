#pragma once
#include "engine/graphics/FrameGatherer.h"

namespace engine {

struct GraphicsSettings;

/// The sun's shadow maps round a camera: each covers a slice of the view, the nearest with the finest texels.
/// The last may cover the landscape beyond, where only large things throw shadows.
struct SunCascades {
    struct Cascade {
        Mat4 toClip;   ///< from positions relative to the eye, with reversed depth
        Mat4 toShadow; ///< the same, as places in the map
        float lift;    ///< metres by which points leave their surface before they are looked up: a texel
        FrameGatherer::Volume volume; ///< what can throw a shadow into it
    };
    static constexpr int Most = 5;
    std::vector<Cascade> cascades;
    float end = 0; ///< metres from the eye

    /// `toSun` is its direction; `landscape` how far large things throw shadows, or 0.
    static SunCascades Make(const Camera& camera, Vec3 toSun, const GraphicsSettings& settings,
                            float landscape);
};

} // namespace engine
