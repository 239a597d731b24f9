#pragma once
#include "engine/graphics/CanvasMesh.h"
#include "engine/ui/Canvas.h"

namespace engine {

class Graphic;
class Texture;

/// The area outside of which clips hide an element, in units of the root canvas. If several clips have round
/// corners, only those of the innermost one are drawn round.
struct ClipArea {
    bool on = false;
    Rect area;
    Rect rounded;
    float radius = 0;
    bool operator==(const ClipArea&) const = default;
};

/// What an element gets from those above it.
struct Inherited {
    Element::Frame frame;
    float alpha = 1;
    float scale = 1; ///< pixels per unit; 1 in the world
    bool inWorld = false;
    ClipArea clip;
    bool operator==(const Inherited& o) const {
        return frame.toCanvas == o.frame.toCanvas && frame.size == o.frame.size &&
               frame.pivot == o.frame.pivot && alpha == o.alpha && scale == o.scale && inWorld == o.inWorld &&
               clip == o.clip;
    }
    /// Limits the clip to an element's rectangle or, if that is turned, to the smallest upright one around
    /// it.
    void AddClip(const Element::Frame& element, float radius);
};

/// What a canvas shows, in drawing order: its own meshes, and the canvases nested between them.
struct CanvasParts {
    struct Part {
        std::shared_ptr<CanvasMesh> mesh;
        Ref<Canvas> nested;
    };
    std::vector<Part> parts;
    Inherited inherited;
};

/// Turns the elements of canvases into meshes. A canvas keeps its meshes until something in it, or what it
/// inherits, changes.
class CanvasBuilder {
public:
    /// Rebuilds the canvases that changed, and adds those that are shown to the frame that is being drawn.
    static void ShowAll();
    static void DrawNow(Canvas& root);

private:
    explicit CanvasBuilder(Canvas& canvas) : canvas(canvas) {}

    static void Update(Canvas& canvas, const Inherited& from);
    static void UpdateNested(Canvas& canvas);
    static Inherited RootState(const Canvas& root);
    static void Show(const Canvas& root, const Canvas& canvas);

    void Build(const Inherited& from);
    void Visit(SceneObject& object, const Inherited& from);
    void Add(Graphic& graphic, const Inherited& at);
    void Append(Graphic& graphic, const Inherited& at);
    CanvasMesh& Mesh();
    void FinishMesh();

    struct Look {
        std::shared_ptr<Material> own;
        std::shared_ptr<Texture> texture;
        Rect rounded;
        float radius = 0;
    };
    Canvas& canvas;
    std::vector<CanvasParts::Part> parts;
    std::vector<std::shared_ptr<CanvasMesh>> spare;
    std::shared_ptr<CanvasMesh> mesh;
    std::vector<Look> looks; // one for each batch of `mesh`
};

} // namespace engine
