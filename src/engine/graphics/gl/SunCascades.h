#pragma once
#include "engine/graphics/FrameGatherer.h"

namespace engine {

struct GraphicsSettings;

/// The sun's shadow maps round a camera: each covers a slice of the view, the nearest with the finest texels.
struct SunCascades {
    struct Cascade {
        Mat4 toClip;   ///< from positions relative to the eye, with reversed depth
        Mat4 toShadow; ///< the same, as places in the map
        float texel;   ///< metres
        FrameGatherer::Volume volume; ///< what can throw a shadow into it
    };
    std::vector<Cascade> cascades;

    /// `toSun` is its direction. Whole texels stay where they are in the world while the camera moves.
    static SunCascades Make(const Camera& camera, Vec3 toSun, const GraphicsSettings& settings);
};

} // namespace engine
