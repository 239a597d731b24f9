#include "ui/workshop/WorkshopKeyRow.h"
#include "services/input/VaelInput.h"

void WorkshopKeyRow::Follow(std::function<VaelWorkshopKit::Hints()> wanted) {
    hints = std::move(wanted);
    shown = -1;
}

void WorkshopKeyRow::LateUpdate() {
    if (!hints || shown == VaelInput::DeviceVersion()) return;
    shown = VaelInput::DeviceVersion();
    VaelWorkshopKit kit;
    kit.KeyRow(*Object().Get<Element>(), hints());
}
