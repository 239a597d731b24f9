#pragma once
#include "engine/ui/Element.h"
#include "engine/ui/GraphicMesh.h"

#include <functional>

namespace engine {

class Material;
class Texture;

/// Something drawn within an element's rectangle. It makes its own vertices whenever it was marked: by
/// `Redraw`, or by a new size, colour, material or canvas scale. It also takes the pointer, even when it is
/// wholly transparent. An object has one graphic at most, and then also an element.
class Graphic : public Component {
    COMPONENT(Graphic);

public:
    const Colour& GetColour() const { return colour; }
    void SetColour(const Colour& value);
    void SetAlpha(float alpha) { SetColour(colour.WithAlpha(alpha)); }

    /// Multiplies what is drawn, also beyond 1. Controls show their states with it, faded in over some
    /// seconds.
    void SetTint(const Colour& value, float fadeSeconds = 0);
    const Colour& Tint() const { return tint; }

    /// Its own material instead of the interface's. Its vertices reach the shader as `Fill` made them.
    void SetMaterial(std::shared_ptr<Material> value);
    const std::shared_ptr<Material>& GetMaterial() const { return material; }

    bool TakesPointer() const { return takesPointer; }
    void SetTakesPointer(bool on) { takesPointer = on; }
    /// Shrinks the rectangle that the pointer hits: left, bottom, right, top. Negative ones enlarge it.
    void SetHitMargins(Vec4 margins) { hitMargins = margins; }
    /// Lets the pointer through where it answers false, given a point of the screen in pixels.
    void SetHitFilter(std::function<bool(Vec2 pixel)> filter) { hitFilter = std::move(filter); }

    void Redraw();

    Element& GetElement() const { return *element; } ///< on the same object
    engine::Rect Rect() const { return element->Rect(); }
    /// The rectangle with its edges moved to whole pixels.
    engine::Rect PixelRect() const;
    /// Pixels a unit; 1 without a canvas.
    float CanvasScale() const;

protected:
    Graphic();

    /// Adds vertices and triangles to the empty mesh.
    virtual void Fill(GraphicMesh& mesh) = 0;
    /// The picture that uv coordinates mean; none for plain colours.
    virtual std::shared_ptr<Texture> MainTexture() const { return nullptr; }
    /// Its one quad has hard edges: they move to whole pixels, and a thin line stays at least one pixel wide.
    virtual bool IsPlainBox() const { return false; }
    /// Whether a point of the element's space, inside the rectangle less its margins, is hit.
    virtual bool Hits(Vec2 point) const { return true; }

    void OnEnabled() override { Redraw(); }
    void OnDisabled() override { element->MarkChanged(); }

private:
    friend class CanvasBuilder;
    friend class Interface;
    friend class PointerHits;
    static void FadeTints(float seconds);
    bool FadeTint(float seconds); // false when it is done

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
