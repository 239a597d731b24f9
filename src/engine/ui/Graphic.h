#pragma once
#include "engine/ui/Element.h"
#include "engine/ui/GraphicMesh.h"

#include <functional>

namespace engine {

class Material;
class Texture;

/// Something drawn in an element's rectangle. Its vertices are made anew after `Redraw`, and when its size,
/// colour, material or canvas scale changes. By default it also takes the pointer, even when it is wholly
/// transparent. An object may have only one graphic, and gets an element with it.
class Graphic : public Component {
    COMPONENT(Graphic);

public:
    const Colour& GetColour() const { return colour; }
    void SetColour(const Colour& value);
    void SetAlpha(float alpha) { SetColour(colour.WithAlpha(alpha)); }

    /// Multiplies the colours of what is drawn, by values that may exceed 1. Controls show their states with
    /// it. The change takes `fadeSeconds`.
    void SetTint(const Colour& value, float fadeSeconds = 0);
    const Colour& Tint() const { return tint; }

    /// Draws with this material instead of the interface's. Its shader gets each vertex's `uv` and `extra` as
    /// `Fill` has set them.
    void SetMaterial(std::shared_ptr<Material> value);
    const std::shared_ptr<Material>& GetMaterial() const { return material; }

    bool TakesPointer() const { return takesPointer; }
    void SetTakesPointer(bool on) { takesPointer = on; }
    /// Shrinks the rectangle that the pointer hits by these margins: left, bottom, right, top. Negative
    /// margins enlarge it.
    void SetHitMargins(Vec4 margins) { hitMargins = margins; }
    /// Makes the pointer pass through the graphic wherever `filter` returns false for the pixel of the
    /// screen.
    void SetHitFilter(std::function<bool(Vec2 pixel)> filter) { hitFilter = std::move(filter); }

    void Redraw();

    Element& GetElement() const { return *element; } ///< on the same object
    engine::Rect Rect() const { return element->Rect(); }
    /// The rectangle with its edges moved to whole pixels, or to whole units on a canvas in the world. A
    /// turned element's rectangle stays as it is.
    engine::Rect PixelRect() const;
    /// Pixels per canvas unit; 1 without a canvas, or on a canvas in the world.
    float CanvasScale() const;

protected:
    Graphic();

    /// Adds vertices and triangles to the empty mesh.
    virtual void Fill(GraphicMesh& mesh) = 0;
    /// The texture that uv coordinates refer to; null for plain colours, letters and sprites in the
    /// `SpriteAtlas`.
    virtual std::shared_ptr<Texture> MainTexture() const { return nullptr; }
    /// Whether this is one quad with hard edges. If so, its edges are moved to whole pixels, and a thin line
    /// stays at least one pixel wide, unless the element is turned or on a canvas in the world.
    virtual bool IsPlainBox() const { return false; }
    /// Whether the pointer hits the graphic at this point of the element's space. Called only for points
    /// inside the rectangle less its margins.
    virtual bool Hits(Vec2 point) const { return true; }

    void OnEnabled() override { Redraw(); }
    void OnDisabled() override { element->MarkChanged(); }

private:
    friend class CanvasBuilder;
    friend class Interface;
    friend class PointerHits;
    static void FadeTints(float seconds);
    bool FadeTint(float seconds); // returns false once the fade is over

    Element* element;
    Colour colour, tint, tintFrom, tintTo;
    float tintSeconds = 0, tintPassed = 0;
    std::shared_ptr<Material> material;
    Vec4 hitMargins{0};
    std::function<bool(Vec2)> hitFilter;
    bool takesPointer = true;

    bool dirty = true;
    GraphicMesh mesh;
    engine::Rect meshBounds;
    Vec2 filledSize{-1};
    float filledScale = 0;
};

} // namespace engine
