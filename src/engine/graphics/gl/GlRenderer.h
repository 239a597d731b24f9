#pragma once
#include "engine/graphics/Graphics.h"
#include "engine/graphics/gl/GlCanvases.h"
#include "engine/graphics/gl/GlFinish.h"
#include "engine/graphics/gl/GlFrameData.h"
#include "engine/graphics/gl/GlPainter.h"
#include "engine/graphics/gl/GlScene.h"
#include "engine/graphics/gl/GlShadowMaps.h"
#include "engine/graphics/gl/LampClusters.h"
#include "engine/graphics/gl/SunCascades.h"

#include <memory>

namespace engine {

class Light;

/// Draws frames with OpenGL: render textures first, then each camera with its shadows, then the canvases.
class GlRenderer {
public:
    GlRenderer();
    ~GlRenderer();

    void DrawFrame();
    /// Shows the finished picture in the window.
    void Present();
    Picture Capture();
    std::vector<std::byte> Read(const RenderTexture& texture);
    void WarmUp();

    Graphics::Counts counts;
    GlScene scene;

private:
    void DrawCamera(Camera& camera);
    void FillSuns(const Camera& camera, Light* sun);
    void FillLamps(const Camera& camera);
    void FillTimes();
    void BindGlobals();
    void BindView(const ViewData& data);
    void CopyDepth(const Camera& camera);
    void DrawShadows();
    void DrawShadow(const Mat4& toClip, int volume);
    void DrawCanvases(const Camera* camera);
    void MeasureGpu(bool begin);

    GlRing ring;
    GlTextures textures;
    GlShaders shaders;
    GlMaterials materials;
    GlGeometry geometry;
    GlCanvases canvases;
    GlPainter painter;
    GlFinish finish;
    FrameGatherer gatherer;
    SunCascades cascades;
    LampClusters lamps;
    ViewData view;

    GlPicture light;  // the scene of the camera that is drawn
    GlPicture depth;  // of its solid things, in metres
    GlPicture window; // what the window will show
    GlShadowMaps sunShadows, lampShadows;
    GLuint timers[3]{};
    uint64_t frame = 0;
};

} // namespace engine
