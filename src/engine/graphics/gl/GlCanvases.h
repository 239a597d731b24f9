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
    /// Neighbouring triangles of one kind: some materials have a program for each.
    struct Run {
        uint32_t first, count, kind;
    };
    struct Kept {
        std::weak_ptr<const CanvasMesh> mesh; // also tells whether its address belongs to another by now
        uint64_t revision = 0;
        GLuint array = 0, buffers[2]{};
        std::vector<std::vector<Run>> runs; // of each batch
    };
    struct Step { // of a frame's canvases: what one call draws
        const Placed* canvas;
        const CanvasBatch* batch;
        Run run;
        GLuint array;
        GlMaterials::Found found;
    };
    void FindSteps(std::span<const Placed> canvases);
    static std::vector<Run> RunsOf(const CanvasMesh& mesh, const CanvasBatch& batch);
    void Draw(const Step& step);
    const Kept& Find(const std::shared_ptr<const CanvasMesh>& mesh);
    static void Release(Kept& kept);

    GlMaterials& materials;
    GlRing& ring;
    std::vector<Kept> meshes;
    std::vector<Step> steps;
    GlRing::Slice values; // of their materials
    bool simple = false;  // the processor draws
};

} // namespace engine
