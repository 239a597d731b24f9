#pragma once
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/gl/GlGeometry.h"
#include "engine/graphics/gl/GlMaterials.h"
#include "engine/graphics/gl/GlRing.h"

namespace engine {

/// Carries out `FrameContents::paints`, such as clearing a render texture or drawing into it.
class GlPainter {
public:
    GlPainter(GlMaterials& materials, GlTextures& textures, GlGeometry& geometry, GlRing& ring);
    ~GlPainter();

    /// Carries out all operations that are waiting, in the order of their calls.
    void Run();

private:
    void Paint(const FrameContents::Paint& paint, const RenderTexture& target);

    GlMaterials& materials;
    GlTextures& textures;
    GlGeometry& geometry;
    GlRing& ring;
    GLuint wholePicture = 0;
};

} // namespace engine
