#include "engine/ui/ScrollBar.h"
#include "engine/maths/Scalar.h"

namespace engine {

ScrollBar::ScrollBar() {
    ElementEvents::Listen(Events().Pressed, this, &ScrollBar::Grab);
    ElementEvents::Listen(Events().Dragged, this, &ScrollBar::Follow);
    Events().DragReady.Add([](PointerEvent& event) { event.dragThreshold = false; });
}

void ScrollBar::SetHandle(Element* element) {
    handle = element;
    Place();
}

void ScrollBar::SetValue(float wanted) {
    float before = value;
    SetValueSilently(wanted);
    if (value != before) Changed(value);
}

void ScrollBar::SetValueSilently(float wanted) {
    value = Clamp01(wanted);
    Place();
}

void ScrollBar::SetHandleSize(float share) {
    size = Clamp01(share);
    Place();
}

void ScrollBar::Place() {
    if (!handle) return;
    float low = value * (1 - size);
    handle->SetAnchors({handle->Place().lowAnchor.x, low}, {handle->Place().highAnchor.x, low + size});
}

float ScrollBar::ShareAt(Vec2 pixel) const {
    Element* track = handle ? handle->Parent() : Object().Get<Element>();
    engine::Rect rect = track->Rect();
    return rect.height > 0 ? (track->FromScreen(pixel).y - rect.y) / rect.height : 0;
}

void ScrollBar::Grab(PointerEvent& event) {
    if (event.button != PointerButton::Left || !Usable()) return;
    bool onHandle = handle && handle->ContainsScreenPoint(event.position);
    grabbed = onHandle ? value * (1 - size) - ShareAt(event.position) : -size / 2;
    if (!onHandle) Follow(event);
}

void ScrollBar::Follow(PointerEvent& event) {
    if (event.button != PointerButton::Left || !Usable() || size >= 1) return;
    SetValue((ShareAt(event.position) + grabbed) / (1 - size));
}

// Up and down scroll by half a view.
bool ScrollBar::TakesMove(MoveDirection direction) {
    if (size >= 1 || (direction != MoveDirection::Up && direction != MoveDirection::Down)) return false;
    float step = size / (1 - size) / 2;
    SetValue(value + (direction == MoveDirection::Up ? step : -step));
    return true;
}

} // namespace engine
