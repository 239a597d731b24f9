#include "ui/scroll/VaelSelectOnHover.h"
#include "engine/ui/Selectable.h"
#include "services/input/VaelInput.h"

VaelSelectOnHover::VaelSelectOnHover() {
    ElementEvents::Listen(Object().GetOrAdd<ElementEvents>().Entered, this, &VaelSelectOnHover::Enter);
}

// While the gamepad is in use, a list that scrolls under a resting mouse must not change the selection.
void VaelSelectOnHover::Enter(PointerEvent&) {
    auto* control = Object().Get<Selectable>();
    if (control && control->Usable() && !VaelInput::PadBusy()) control->Select();
}
