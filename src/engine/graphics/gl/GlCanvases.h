#pragma once
#include "engine/graphics/CanvasMesh.h"
#include "engine/graphics/gl/GlMaterials.h"
#include "engine/graphics/gl/GlRing.h"

namespace engine {

/// Draws canvases. The mesh of one that didn't change stays on the GPU.
class GlCanvases {
public:
    GlCanvases(GlMaterials& materials, GlRing& ring) : materials(materials), ring(ring) {}
    ~GlCanvases();

    /// Forgets the meshes of canvases that are gone.
    void BeginFrame();
    /// The order is that of the list. `toClip` takes each from its units to the picture.
    struct Placed {
        const CanvasDraw* canvas;
        Mat4 toClip;
    };
    void Draw(std::span<const Placed> canvases, bool inWorld, bool linear);

private:
    struct Kept {
        std::weak_ptr<const CanvasMesh> mesh; // also tells whether its address belongs to another by now
        uint64_t revision = 0;
        GLuint array = 0, buffers[2]{};
    };
    const Kept& Find(const std::shared_ptr<const CanvasMesh>& mesh);
    static void Release(Kept& kept);

    GlMaterials& materials;
    GlRing& ring;
    std::vector<Kept> meshes;
};

} // namespace engine
