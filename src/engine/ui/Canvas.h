#pragma once
#include "engine/core/Event.h"
#include "engine/graphics/CanvasMesh.h"
#include "engine/ui/Element.h"

#include <optional>

namespace engine {

struct CanvasParts;

/// The root of a screen's elements, or, below another canvas, a part of a screen that is redrawn by itself.
/// An object with a canvas always has an element. Overlay canvases cover the screen: higher orders lie on
/// top, for the eye and for the pointer; equal ones in the order of their making.
class Canvas final : public Component {
    COMPONENT(Canvas);

public:
    Canvas();

    int Order() const { return order; }
    void SetOrder(int value) { order = value; }

    /// Units of a reference screen in place of pixels: `match` weighs its height (1) against its width (0).
    void SetReference(Vec2 size, float match = 0.5f);
    /// Stands in the world where its object stands, with the element's size as its units, in place of
    /// covering the screen.
    void SetInWorld(bool on);
    bool InWorld() const { return inWorld; }
    /// Of an enabled canvas: whether it is shown. A canvas that isn't keeps its state and takes no pointer.
    void SetShown(bool on) { shown = on; }
    bool Shown() const { return shown; }
    /// Whether its elements can be hit by the pointer at all.
    void SetTakesPointer(bool on) { takesPointer = on; }
    bool TakesPointer() const { return takesPointer; }

    bool IsRoot() const { return !Above(); }
    Canvas& Root();
    const Canvas& Root() const;
    /// Pixels a unit on overlays; 1 in the world.
    float ScaleFactor() const;
    Vec2 Size() const { return element->RectSize(); }
    /// A root overlay: its rectangle is the screen.
    bool CoversScreen() const { return !inWorld && IsRoot(); }
    /// Between pixels of the screen and a root canvas's units from its lower left corner.
    Vec2 FromScreen(Vec2 pixel) const;
    Vec2 ToScreen(Vec2 point) const;

    /// Brings the layout and mesh of its whole screen up to date now, with every glyph it needs, and shows it
    /// to this frame's cameras.
    void DrawNow();

    /// Once a frame, before canvases are laid out: the last chance to change elements.
    static Event<>& BeforeDrawing();
    /// Lays out what layout groups place, everywhere, without waiting for the frame.
    static void UpdateLayouts();

    /// In pixels: the window's, or what tests gave it.
    static Vec2 ScreenSize();

    void MarkChanged() { changed = true; }

private:
    friend class CanvasBuilder;
    friend class PointerHits;

    Canvas* Above() const;
    DMat4 ToWorld() const;
    void OnEnabled() override;
    void OnDisabled() override { MarkAbove(); }
    void OnTreeChange() override { MarkAbove(); }
    /// The canvas above shows this one at its place.
    void MarkAbove();

    Element* element;
    int order = 0;
    std::optional<Vec2> reference;
    float match = 0.5f;
    bool inWorld = false, shown = true, takesPointer = true;
    bool changed = true;
    std::shared_ptr<CanvasParts> parts; // what was built
};

} // namespace engine
