#include "engine/ui/Slider.h"
#include "engine/maths/Scalar.h"

namespace engine {

Slider::Slider() {
    ElementEvents::Listen(Events().Pressed, this, &Slider::Grab);
    ElementEvents::Listen(Events().Dragged, this, &Slider::Follow);
    Events().DragReady.Add([](PointerEvent& event) { event.dragThreshold = false; });
}

void Slider::SetRange(float from, float to) {
    low = from;
    high = to;
    SetValueSilently(value);
}

void Slider::SetValue(float wanted) {
    float before = value;
    SetValueSilently(wanted);
    if (value != before) Changed(value);
}

void Slider::SetValueSilently(float wanted) {
    value = Clamp(wanted, std::min(low, high), std::max(low, high));
    Place();
}

void Slider::SetFill(Element* element) {
    fill = element;
    Place();
}

void Slider::SetHandle(Element* element) {
    handle = element;
    Place();
}

// The range may be reversed: the share is 0 at `low` and 1 at `high`, whichever is greater.
void Slider::Place() {
    float share = low == high ? 0 : Clamp01((value - low) / (high - low));
    if (fill) fill->SetAnchors({0, fill->Place().lowAnchor.y}, {share, fill->Place().highAnchor.y});
    if (handle)
        handle->SetAnchors({share, handle->Place().lowAnchor.y}, {share, handle->Place().highAnchor.y});
}

// How far a pixel is along the track, as a share. The track is the handle's parent, or the slider itself if
// it has no handle.
float Slider::ShareAt(Vec2 pixel) const {
    Element* track = handle ? handle->Parent() : Object().Get<Element>();
    engine::Rect rect = track->Rect();
    return rect.width > 0 ? (track->FromScreen(pixel).x - rect.x) / rect.width : 0;
}

void Slider::Grab(PointerEvent& event) {
    if (event.button != PointerButton::Left || !Usable()) return;
    bool onHandle = handle && handle->ContainsScreenPoint(event.position);
    grabbed = onHandle ? (low == high ? 0 : (value - low) / (high - low)) - ShareAt(event.position) : 0;
    if (!onHandle) Follow(event);
}

void Slider::Follow(PointerEvent& event) {
    if (event.button == PointerButton::Left && Usable())
        SetValue(low + (high - low) * Clamp01(ShareAt(event.position) + grabbed));
}

bool Slider::TakesMove(MoveDirection direction) {
    if (direction != MoveDirection::Left && direction != MoveDirection::Right) return false;
    float step = (high - low) / 10;
    SetValue(value + (direction == MoveDirection::Right ? step : -step));
    return true;
}

} // namespace engine
