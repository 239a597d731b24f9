#pragma once
#include "engine/core/Event.h"
#include "engine/graphics/CanvasMesh.h"
#include "engine/ui/Element.h"

#include <optional>

namespace engine {

struct CanvasParts;

/// The root of a screen's elements, or, below another canvas, a part of a screen whose meshes are rebuilt
/// separately. An object with a canvas always has an element. A root canvas covers the screen, unless
/// `SetInWorld` puts it into the world. Of two that cover the screen, the one with the higher order is drawn
/// on top and gets the pointer first; if their orders are equal, the newer one.
class Canvas final : public Component {
    COMPONENT(Canvas);

public:
    Canvas();

    int Order() const { return order; }
    void SetOrder(int value) { order = value; }

    /// Sets the window size at which one canvas unit is one pixel. Units grow with the window's width if
    /// `match` is 0, with its height if it is 1, and with a mixture of both in between. Without this call,
    /// they are always pixels.
    void SetReference(Vec2 size, float match = 0.5f);
    /// Puts the canvas where its object is in the world, with the element's size, instead of over the whole
    /// screen.
    void SetInWorld(bool on);
    bool InWorld() const { return inWorld; }
    /// Shows or hides an enabled canvas. A hidden one keeps its state and takes no pointer.
    void SetShown(bool on) { shown = on; }
    bool Shown() const { return shown; }
    /// Whether the pointer can hit elements whose nearest canvas is this one.
    void SetTakesPointer(bool on) { takesPointer = on; }
    bool TakesPointer() const { return takesPointer; }

    bool IsRoot() const { return !Above(); }
    Canvas& Root();
    const Canvas& Root() const;
    /// Pixels per unit on overlays; 1 in the world.
    float ScaleFactor() const;
    Vec2 Size() const { return element->RectSize(); }
    /// Whether this is a root overlay, whose rectangle is the screen.
    bool CoversScreen() const { return !inWorld && IsRoot(); }
    /// Converts a pixel of the screen to units from the canvas's lower left corner. Only for root canvases.
    Vec2 FromScreen(Vec2 pixel) const;
    /// The reverse of `FromScreen`.
    Vec2 ToScreen(Vec2 point) const;

    /// Brings the layout and the meshes of the whole root canvas up to date now, with every letter that they
    /// need, and adds them to what this frame draws.
    void DrawNow();

    /// Raised once a frame, before canvases are laid out, so that elements can still be changed.
    static Event<>& BeforeDrawing();
    /// Arranges the children of all active stacks now, without waiting for the frame.
    static void UpdateLayouts();

    /// The window's size in pixels. Without a window, it is 1920 × 1080, or what `Window::SetSize` was given.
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
    /// If this canvas lies below another one, makes that one rebuild its `CanvasParts`.
    void MarkAbove();

    Element* element;
    int order = 0;
    std::optional<Vec2> reference;
    float match = 0.5f;
    bool inWorld = false, shown = true, takesPointer = true;
    bool changed = true;
    std::shared_ptr<CanvasParts> parts;
};

} // namespace engine
