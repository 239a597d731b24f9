#include "play/tools/belt/VaelToolSlotPointer.h"
#include "engine/ui/ElementEvents.h"
#include "play/tools/belt/VaelToolbelt.h"

void VaelToolSlotPointer::OnCreated() {
    ElementEvents::Listen(Object().GetOrAdd<ElementEvents>().Pressed, this, &VaelToolSlotPointer::OnPressed);
}

void VaelToolSlotPointer::OnPressed(PointerEvent& press) {
    if (press.button != PointerButton::Left || !owner || !owner->Running()) return;
    if (owner->SelectSlotFromUi(slot) && chosen) chosen();
}
