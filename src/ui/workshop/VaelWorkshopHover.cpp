#include "ui/workshop/VaelWorkshopHover.h"

namespace {
// A handler may build its screen again, and with it replace itself.
void Call(std::function<void()> handler) {
    if (handler) handler();
}
} // namespace

VaelWorkshopHover::VaelWorkshopHover() {
    auto& events = Object().GetOrAdd<ElementEvents>();
    ElementEvents::Listen(events.Entered, this, &VaelWorkshopHover::Enter);
    ElementEvents::Listen(events.Left, this, &VaelWorkshopHover::Exit);
    ElementEvents::Listen(events.Clicked, this, &VaelWorkshopHover::Click);
}

void VaelWorkshopHover::Enter(PointerEvent&) {
    over = true;
    Call(enter);
}

void VaelWorkshopHover::Leave() {
    if (!std::exchange(over, false)) return;
    Call(exit);
}

void VaelWorkshopHover::Click(PointerEvent& event) {
    if (event.button == PointerButton::Right) Call(rightClick);
}
