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
/// points of the parent, as shares of its size. The rectangle spans the area between them, plus `size`; its
/// pivot is `position` away from the corresponding point of that area. Every value takes effect at once, and
/// none changes another. Below a canvas this alone places an object; its position as a scene object has no
/// meaning there.
class Element final : public Component {
    COMPONENT(Element);

public:
    struct Placement {
        Vec2 lowAnchor{0.5f}, highAnchor{0.5f}; ///< lower left and upper right
        Vec2 pivot{0.5f};                       ///< as a share of the element's own size
        Vec2 position{0};
        Vec2 size{100}; ///< added to the area between the anchors
        Vec2 scale{1};
        float turn = 0; ///< degrees, counter-clockwise
        bool operator==(const Placement&) const = default;
    };
    /// Creates an object with an element in its default placement.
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

    // The lower left corner measured from the low anchor, and the upper right one from the high anchor.
    Vec2 LowOffset() const { return place.position - place.pivot * place.size; }
    Vec2 HighOffset() const { return place.position + (Vec2(1) - place.pivot) * place.size; }
    void SetOffsets(Vec2 low, Vec2 high);
    /// Fills the parent, less a margin.
    void Stretch(float inset = 0);
    /// Places the element from the parent's top left corner, with y downwards. Its pivot becomes its own top
    /// left corner.
    void SetTopLeft(float x, float y, float width, float height);
    /// Changes the pivot and leaves the rectangle where it is.
    void MovePivot(Vec2 pivot);

    /// The rectangle in the element's own space, whose origin is the pivot: x right, y up.
    engine::Rect Rect() const;
    Vec2 RectSize() const;

    // Conversions between spaces. The root canvas's space has its origin in the lower left corner.
    Affine ToParent() const;
    Affine ToCanvas() const;
    /// Converts a point of this element's space to that of another element on the same screen.
    Vec2 PointTo(const Element& other, Vec2 point) const;
    /// Converts a point of the screen, in pixels from the lower left corner, to this element's space. For a
    /// canvas in the world, it uses the main camera.
    Vec2 FromScreen(Vec2 pixel) const;
    /// Converts a point of this element's space to one of the screen.
    Vec2 ToScreen(Vec2 point) const;
    bool ContainsScreenPoint(Vec2 pixel) const;

    Element* Parent() const;   ///< the nearest element above
    Canvas* GetCanvas() const; ///< the nearest canvas, on this object or above; null if there is none

    /// Makes the nearest canvas rebuild its mesh. If a graphic is to draw something else than before, call
    /// its `Redraw` instead.
    void MarkChanged() const;

    /// Where an element's rectangle lies on its root canvas. Code that walks down the tree computes it with
    /// `FrameUnder`, from the `Frame` of the element above.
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
    // Other components of the same object, if it has them. Their constructors set these.
    Ref<Canvas> canvas;
    Ref<Graphic> graphic;
    Ref<Group> group;
    Ref<ElementClip> clip;
};

} // namespace engine
