#pragma once
#include "engine/graphics/CanvasMesh.h"
#include "engine/graphics/gl/GlMaterials.h"
#include "engine/graphics/gl/GlRing.h"

namespace engine {

/// Draws canvases. Their meshes stay on the GPU until they change.
class GlCanvases {
public:
    GlCanvases(GlMaterials& materials, GlRing& ring) : materials(materials), ring(ring) {}
    ~GlCanvases();

    /// Forgets the meshes of canvases that are gone.
    void BeginFrame();
    /// A canvas, and the matrix that takes its units to clip space.
    struct Placed {
        const CanvasDraw* canvas;
        Mat4 toClip;
    };
    /// Draws canvases in the order of the list. `linear` says whether the picture holds light, not display
    /// colours.
    void Draw(std::span<const Placed> canvases, bool inWorld, bool linear);

private:
    /// Consecutive triangles that show the same kind of thing, such as letters, since some shaders have a
    /// program for each kind.
    struct Run {
        uint32_t first, count, kind;
    };
    struct Kept {
        // A weak pointer shows when the canvas is gone, even if another mesh gets the same address.
        std::weak_ptr<const CanvasMesh> mesh;
        uint64_t revision = 0;
        GLuint array = 0, buffers[2]{};
        std::vector<std::vector<Run>> runs; // a list for each batch
    };
    struct Step { // one draw call, for one run of a canvas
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
    GlRing::Slice values; // of the canvases' materials
    bool simple = false;  // software rendering
};

} // namespace engine
