#pragma once
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/GroundMap.h"
#include "engine/graphics/gl/GlFrameData.h"
#include "engine/tasks/Parallel.h"

#include <epoxy/gl.h>

#include <span>

namespace engine {

/// The textures of the ground's map: how the ground's surface leans, how bright it is, and where there is
/// dust.
class GlGroundMap {
public:
    explicit GlGroundMap(int texels = GroundMap::Texels); ///< along each side of a layer
    ~GlGroundMap();
    GlGroundMap(const GlGroundMap&) = delete;

    GroundMap plan;

    /// Returns a volume that contains the ground of all these parts of the map.
    FrameGatherer::Volume VolumeOf(std::span<const GroundMap::Job> jobs) const;
    /// Paints these parts. For each of them, `draw` is called with a view from above and a volume, and must
    /// draw the ground in that volume.
    void Paint(std::span<const GroundMap::Job> jobs, const ViewData& view,
               FunctionRef<void(const ViewData&, const FrameGatherer::Volume&)> draw);
    /// Binds the textures for `include/ground-map.glsl`.
    void Bind() const;
    /// Stores in `view` how the map is aligned, and where the eye is on it.
    void Describe(ViewData& view) const;

private:
    GLuint surface = 0, dust = 0, standIns = 0, depth = 0, sampler = 0;
    GLuint framebuffers[GroundMap::Layers]{};
};

} // namespace engine
