#pragma once
#include "engine/graphics/CanvasMesh.h"
#include "engine/maths/Colour.h"

namespace engine {

/// What a graphic draws, in its element's own space. While `Graphic::Fill` runs, it may read and change the
/// vertices that it has added.
struct GraphicMesh {
    std::vector<CanvasVertex> vertices;
    std::vector<uint32_t> indices;
    float pixel = 1; ///< the width of a pixel in canvas units, for soft edges; 1 on canvases in the world

    uint32_t Count() const { return uint32_t(vertices.size()); }
    void Clear() {
        vertices.clear();
        indices.clear();
    }
    void AddVertex(Vec2 position, const Colour& colour, Vec2 uv = Vec2(0)) {
        vertices.push_back({Vec3(position, 0), uv, Vec4(0), ColourBytes(colour), 0});
    }
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }
};

} // namespace engine
