#include "ui/workshop/WorkshopKeyRow.h"
#include "engine/core/Application.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

/// Keeps only hints about gestures, because the mobile edition has buttons on the screen instead of keys.
static void KeepGestures(VaelWorkshopKit::Hints& hints) {
    std::string_view gestures[] = {VaelLoc::T("TAP"), VaelLoc::T("DRAG"), VaelLoc::T("SWIPE"),
                                   VaelLoc::T("PINCH"), VaelLoc::T("HOLD")};
    std::erase_if(hints, [&](const VaelWorkshopKit::Hint& hint) {
        return hint.keys.empty() || std::ranges::find(gestures, hint.keys[0]) == std::end(gestures);
    });
}

void WorkshopKeyRow::Follow(std::function<VaelWorkshopKit::Hints()> wanted) {
    hints = std::move(wanted);
    shownDevice = -1;
}

void WorkshopKeyRow::LateUpdate() {
    if (!hints) return;
    VaelWorkshopKit::Hints now = hints();
    int device = VaelInput::DeviceVersion();
    if (device == shownDevice && now == shown) return;
    shown = now;
    shownDevice = device;
    if (Application::Mobile()) KeepGestures(now);
    VaelWorkshopKit().KeyRow(*Object().Get<Element>(), now);
}
