#include "engine/ui/Graphic.h"
#include "engine/ui/Canvas.h"

#include <cmath>

namespace engine {

Graphic::Graphic() : element(&Object().GetOrAdd<Element>()) { element->graphic = this; }

void Graphic::Redraw() {
    dirty = true;
    element->MarkChanged();
}

void Graphic::SetColour(const Colour& value) {
    if (colour == value) return;
    colour = value;
    Redraw();
}

// Tint

namespace {
std::vector<Ref<Graphic>>& Fading() {
    static auto* graphics = new std::vector<Ref<Graphic>>;
    return *graphics;
}
} // namespace

void Graphic::SetTint(const Colour& value, float fadeSeconds) {
    if (tintTo == value) return;
    bool alreadyFading = !(tint == tintTo);
    tintFrom = tint;
    tintTo = value;
    tintSeconds = fadeSeconds;
    tintPassed = 0;
    if (fadeSeconds <= 0) {
        tint = value;
        element->MarkChanged();
    } else if (!alreadyFading) {
        Fading().push_back(this);
    }
}

bool Graphic::FadeTint(float seconds) {
    if (tint == tintTo) return false;
    tintPassed += seconds;
    tint = tintPassed >= tintSeconds ? tintTo : Lerp(tintFrom, tintTo, tintPassed / tintSeconds);
    element->MarkChanged();
    return !(tint == tintTo);
}

void Graphic::FadeTints(float seconds) {
    std::erase_if(Fading(), [&](Ref<Graphic>& graphic) { return !graphic || !graphic->FadeTint(seconds); });
}

// Material and pixels

void Graphic::SetMaterial(std::shared_ptr<Material> value) {
    if (material == value) return;
    material = std::move(value);
    Redraw();
}

float Graphic::CanvasScale() const {
    Canvas* canvas = element->GetCanvas();
    return canvas ? canvas->ScaleFactor() : 1;
}

engine::Rect Graphic::PixelRect() const {
    engine::Rect rect = Rect();
    Affine toCanvas = element->ToCanvas();
    float scale = CanvasScale();
    auto whole = [&](float value, float origin, float axis) {
        float pixels = (origin + value * axis) * scale;
        return axis == 0 ? value : (std::round(pixels) / scale - origin) / axis;
    };
    if (toCanvas.x.y != 0 || toCanvas.y.x != 0) return rect;
    float left = whole(rect.x, toCanvas.origin.x, toCanvas.x.x),
          right = whole(rect.Right(), toCanvas.origin.x, toCanvas.x.x);
    float bottom = whole(rect.y, toCanvas.origin.y, toCanvas.y.y),
          top = whole(rect.Top(), toCanvas.origin.y, toCanvas.y.y);
    return {left, bottom, right - left, top - bottom};
}

} // namespace engine
