#pragma once
#include "engine/graphics/CanvasMesh.h"
#include "engine/ui/Canvas.h"

namespace engine {

class Graphic;
class Texture;

/// The area that clips leave open, in units of the root canvas. Only the innermost round clip is kept round.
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
    float scale = 1; ///< pixels a unit
    bool inWorld = false;
    ClipArea clip;
    bool operator==(const Inherited& o) const {
        return frame.toCanvas == o.frame.toCanvas && frame.size == o.frame.size &&
               frame.pivot == o.frame.pivot && alpha == o.alpha && scale == o.scale && inWorld == o.inWorld &&
               clip == o.clip;
    }
    /// Narrows the clip by an element's rectangle.
    void AddClip(const Element::Frame& element, float radius);
};

/// What a canvas shows, in order: own meshes, and the canvases nested between them.
struct CanvasParts {
    struct Part {
        std::shared_ptr<CanvasMesh> mesh;
        Ref<Canvas> nested;
    };
    std::vector<Part> parts;
    Inherited inherited;
};

/// Turns the elements of canvases into meshes. A canvas in which nothing changed keeps its own.
class CanvasBuilder {
public:
    /// Builds what changed and shows all root canvases to the frame that is being made.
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
    std::vector<Look> looks; // of the mesh's batches
};

} // namespace engine
