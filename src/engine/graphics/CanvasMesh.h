#pragma once
#include "engine/maths/Bounds.h"
#include "engine/maths/Vector.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

class Material;

/// A corner of something drawn on a canvas. What uv, extra and code mean is up to the material's shader.
struct CanvasVertex {
    Vec3 position; ///< canvas units, or pixels of an overlay canvas, from the lower left corner
    Vec2 uv;
    Vec4 extra;
    uint32_t colour = 0xffffffff; ///< RGBA bytes from the lowest, as shown, not premultiplied
    uint32_t code = 0;
};

/// Triangles that share a material and a clip, drawn in order.
struct CanvasBatch {
    uint32_t first = 0, count = 0; ///< of the indices
    std::shared_ptr<Material> material;
    Rect clip; ///< in canvas units; only where `clipped`
    bool clipped = false;
};

/// Everything that one canvas shows. The interface fills it when something changed and then raises the
/// revision; the back end uploads it when the revision differs from the one it has.
struct CanvasMesh {
    std::vector<CanvasVertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<CanvasBatch> batches;
    uint64_t revision = 0;
};

/// A canvas shown in this frame. Overlays are drawn after tone mapping, in display colours, in the order of
/// `order`; world canvases stand in the scene, with `toWorld` placing their units.
struct CanvasDraw {
    std::shared_ptr<const CanvasMesh> mesh;
    int order = 0;
    bool overlay = true;
    Mat4 toPixels{1};   ///< for overlays
    DMat4 toWorld{1.0}; ///< for world canvases
    int layer = 0;      ///< for world canvases: shown by the cameras that have this layer
};

/// Shows the canvas once, in the frame that is being made. Called in the frame's canvas step.
void ShowCanvas(CanvasDraw draw);

} // namespace engine
