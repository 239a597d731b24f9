#pragma once
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/gl/GlGeometry.h"
#include "engine/graphics/gl/GlMaterials.h"
#include "engine/graphics/gl/GlRing.h"

namespace engine {

/// Carries out the operations on render textures.
class GlPainter {
public:
    GlPainter(GlMaterials& materials, GlTextures& textures, GlGeometry& geometry, GlRing& ring);
    ~GlPainter();

    /// All that wait, in their order.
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
