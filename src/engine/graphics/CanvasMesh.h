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
    Vec3 position; ///< in canvas units, from the lower left corner
    Vec2 uv;
    Vec4 extra;
    /// Red is in the lowest byte, then green, blue and alpha. Display colours, not premultiplied.
    uint32_t colour = 0xffffffff;
    uint32_t code = 0;
};

/// Triangles that share a material and a clipping rectangle. They are drawn in order.
struct CanvasBatch {
    uint32_t first = 0, count = 0; ///< range of the indices
    std::shared_ptr<Material> material;
    Rect clip; ///< in canvas units; used only if `clipped` is set
    bool clipped = false;
};

/// What a canvas shows, or a part of it. The interface fills it when something has changed, and then raises
/// the revision. The back end uploads it when the revision differs from that of its copy.
struct CanvasMesh {
    std::vector<CanvasVertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<CanvasBatch> batches;
    uint64_t revision = 0;
};

/// A canvas shown in this frame. Overlays are drawn after tone mapping, in display colours, sorted by
/// `order`. World canvases are part of the scene.
struct CanvasDraw {
    std::shared_ptr<const CanvasMesh> mesh;
    int order = 0;
    bool overlay = true;
    Mat4 toPixels{1};   ///< for overlays: from canvas units to pixels of the window
    DMat4 toWorld{1.0}; ///< for world canvases: from canvas units to the world
    int layer = 0;      ///< for world canvases: only cameras that draw this layer show it
};

/// Shows the canvas in the frame that is being made. Call it before the frame's cameras draw.
void ShowCanvas(CanvasDraw draw);

} // namespace engine
