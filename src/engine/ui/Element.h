#pragma once
#include "engine/maths/Bounds.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Affine.h"

namespace engine {

class Canvas;
class ElementClip;
class Graphic;
class Group;

/// Places a scene object as a rectangle within the rectangle of the element above it. The anchors are two
/// points of the parent, as shares of its size; the rectangle spans them, plus `Size`, and `Position` moves
/// its pivot from the same point between the anchors. Every value takes effect at once, and none changes
/// another. Below a canvas this alone places an object; its position as a scene object has no meaning there.
class Element final : public Component {
    COMPONENT(Element);

public:
    struct Placement {
        Vec2 lowAnchor{0.5f}, highAnchor{0.5f}; ///< lower left and upper right
        Vec2 pivot{0.5f};                       ///< a share of its own size
        Vec2 position{0};
        Vec2 size{100}; ///< beyond the span of the anchors
        Vec2 scale{1};
        float turn = 0; ///< degrees, counter-clockwise
        bool operator==(const Placement&) const = default;
    };
    /// A new object with an element that has its default placement.
    static Element& Create(std::string name, SceneObject* parent);

    const Placement& Place() const { return place; }
    void SetPlace(const Placement& placement);

    void SetAnchors(Vec2 low, Vec2 high);
    void SetAnchor(Vec2 both) { SetAnchors(both, both); }
    void SetPivot(Vec2 pivot);
    void SetPosition(Vec2 position);
    void SetSize(Vec2 size);
    void SetWidth(float width) { SetSize({width, place.size.y}); }
    void SetHeight(float height) { SetSize({place.size.x, height}); }
    void SetScale(Vec2 scale);
    void SetScale(float scale) { SetScale(Vec2(scale)); }
    void SetTurn(float degrees);

    // The rectangle's corners, measured from the anchors.
    Vec2 LowOffset() const { return place.position - place.pivot * place.size; }
    Vec2 HighOffset() const { return place.position + (Vec2(1) - place.pivot) * place.size; }
    void SetOffsets(Vec2 low, Vec2 high);
    /// Fills the parent, less a margin.
    void Stretch(float inset = 0);
    /// From the parent's top left corner, y downwards, pivot at its own top left corner.
    void SetTopLeft(float x, float y, float width, float height);
    /// Changes the pivot and leaves the rectangle where it is.
    void MovePivot(Vec2 pivot);

    /// In its own space, whose origin is the pivot: x right, y up.
    engine::Rect Rect() const;
    Vec2 RectSize() const;

    // Between spaces. The root canvas's space has its origin in the lower left corner.
    Affine ToParent() const;
    Affine ToCanvas() const;
    /// A point of this element's space in another's of the same canvas.
    Vec2 PointTo(const Element& other, Vec2 point) const;
    /// A point of the screen in pixels from the lower left corner, and back; on a canvas in the world through
    /// the main camera.
    Vec2 FromScreen(Vec2 pixel) const;
    Vec2 ToScreen(Vec2 point) const;
    bool ContainsScreenPoint(Vec2 pixel) const;

    Element* Parent() const;   ///< the nearest element above
    Canvas* GetCanvas() const; ///< the nearest, on this object or above; none outside of canvases

    /// The canvas draws itself anew. Called by all that changes its looks.
    void MarkChanged() const;

    /// Where a rectangle lies on its root canvas, for those who walk down the tree.
    struct Frame {
        Affine toCanvas;
        Vec2 size{0}, pivot{0};
        engine::Rect Rect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }
    };
    Frame GetFrame() const;
    Frame FrameUnder(const Frame& parent) const;

private:
    friend class Canvas;
    friend class CanvasBuilder;
    friend class ElementClip;
    friend class Graphic;
    friend class Group;
    friend class PointerHits;

    void OnEnabled() override { MarkChanged(); }
    void OnDisabled() override { MarkChanged(); }
    void OnTreeChange() override { MarkChanged(); }
    void Change(const Placement& to);

    Placement place;
    // What else the object has; each of them sets itself here.
    Ref<Canvas> canvas;
    Ref<Graphic> graphic;
    Ref<Group> group;
    Ref<ElementClip> clip;
};

} // namespace engine
