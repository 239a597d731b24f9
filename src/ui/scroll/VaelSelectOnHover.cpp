#include "ui/scroll/VaelSelectOnHover.h"
#include "engine/ui/Selectable.h"
#include "services/input/VaelInput.h"

VaelSelectOnHover::VaelSelectOnHover() {
    ElementEvents::Listen(Object().GetOrAdd<ElementEvents>().Entered, this, &VaelSelectOnHover::Enter);
}

// While the pad is in use, a list that scrolls under a resting mouse must not take the selection away.
void VaelSelectOnHover::Enter(PointerEvent&) {
    auto* control = Object().Get<Selectable>();
    if (control && control->Usable() && !VaelInput::PadBusy()) control->Select();
}
