#pragma once
#include "engine/graphics/gl/GlCanvases.h"
#include "engine/graphics/gl/GlFinish.h"
#include "engine/graphics/gl/GlGeometry.h"
#include "engine/graphics/gl/GlMaterials.h"
#include "engine/graphics/gl/GlRing.h"
#include "engine/graphics/gl/GlScene.h"
#include "engine/graphics/gl/GlShaders.h"
#include "engine/graphics/gl/GlTextures.h"

namespace engine {

/// Everything that is needed to draw in one OpenGL context.
struct GlTools {
    /// `Programs` is for a thread that only makes shader programs. It takes little memory, and uses neither
    /// texels nor buffers of the game.
    enum class Use { Pictures, Programs };
    /// `globals`: the values that all shaders may read.
    GlTools(Use use, const ShaderValues& globals);

    GlRing ring;
    GlTextures textures;
    GlShaders shaders;
    GlMaterials materials;
    GlGeometry geometry;
    GlScene scene;
    GlCanvases canvases;
    GlFinish finish;

    void BindGlobals();
    void BindView(const ViewData& view);
};

} // namespace engine
