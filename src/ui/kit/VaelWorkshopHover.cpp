#include "ui/kit/VaelWorkshopHover.h"

namespace {
// A handler may build its screen again, and with it replace itself.
void Call(std::function<void()> handler) {
    if (handler) handler();
}
} // namespace

VaelWorkshopHover::VaelWorkshopHover() {
    auto& events = Object().GetOrAdd<ElementEvents>();
    ElementEvents::Listen(events.Entered, this, &VaelWorkshopHover::Enter);
    ElementEvents::Listen(events.Left, this, &VaelWorkshopHover::Leave);
    ElementEvents::Listen(events.Clicked, this, &VaelWorkshopHover::Click);
    // Where the selection follows the mouse, only keys and pad take it away again, and then the mouse rests.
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

void VaelWorkshopHover::Click(PointerEvent& event) {
    if (event.button == PointerButton::Right) Call(rightClick);
}
