#pragma once
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/GroundMap.h"
#include "engine/graphics/gl/GlFrameData.h"
#include "engine/tasks/Parallel.h"

#include <epoxy/gl.h>

#include <span>

namespace engine {

/// The pictures of a map of the ground: how its surface leans, how bright it is, and where dust lies.
class GlGroundMap {
public:
    explicit GlGroundMap(int texels = GroundMap::Texels); ///< along each side of a layer
    ~GlGroundMap();
    GlGroundMap(const GlGroundMap&) = delete;

    GroundMap plan;

    /// Where the ground shown by these parts lies.
    FrameGatherer::Volume VolumeOf(std::span<const GroundMap::Job> jobs) const;
    /// Paints these parts: `draw` draws the ground in a volume as the view that it is given sees it from
    /// above.
    void Paint(std::span<const GroundMap::Job> jobs, const ViewData& view,
               FunctionRef<void(const ViewData&, const FrameGatherer::Volume&)> draw);
    /// For the shaders that look there: `include/ground-map.glsl`.
    void Bind() const;
    void Describe(ViewData& view) const;

private:
    GLuint surface = 0, dust = 0, standIns = 0, depth = 0, sampler = 0;
    GLuint framebuffers[GroundMap::Layers]{};
};

} // namespace engine
