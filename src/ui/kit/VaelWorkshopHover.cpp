#include "ui/kit/VaelWorkshopHover.h"
#include "engine/core/Time.h"

namespace {
constexpr double RestSeconds = 0.6;

// Calls a copy: the handler may rebuild its screen, and so replace itself.
void Call(std::function<void()> handler) {
    if (handler) handler();
}
} // namespace

VaelWorkshopHover::VaelWorkshopHover() {
    auto& events = Object().GetOrAdd<ElementEvents>();
    ElementEvents::Listen(events.Entered, this, &VaelWorkshopHover::Enter);
    ElementEvents::Listen(events.Left, this, &VaelWorkshopHover::Leave);
    ElementEvents::Listen(events.Pressed, this, &VaelWorkshopHover::Press);
    ElementEvents::Listen(events.Clicked, this, &VaelWorkshopHover::Click);
    // When the mouse selects an element, `selected` stays false, so that `exit` is called as soon as the
    // mouse leaves. If keys or gamepad then select another element, `exit` is called although the mouse still
    // rests on this one.
    events.Selected.Add([self = Ref<VaelWorkshopHover>(this), &events] {
        if (self) self->Point(events.Over(), !events.Over());
    });
    events.Deselected.Add([self = Ref<VaelWorkshopHover>(this)] {
        if (self) self->Point(false, false);
    });
}

void VaelWorkshopHover::Point(bool byPointer, bool bySelection) {
    bool before = Over();
    pointer = byPointer;
    selected = bySelection;
    if (Over() != before) Call(before ? exit : enter);
}

void VaelWorkshopHover::Press(PointerEvent&) { pressedAt = Time::Unscaled(); }

/// A long press with a finger counts as a right click.
void VaelWorkshopHover::Click(PointerEvent& event) {
    bool finger = event.pointer != 0, rested = Time::Unscaled() >= pressedAt + RestSeconds;
    if (finger && rested && rightClick) event.button = PointerButton::Right;
    if (event.button == PointerButton::Right) Call(rightClick);
}
