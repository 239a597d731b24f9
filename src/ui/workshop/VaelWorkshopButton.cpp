#include "ui/workshop/VaelWorkshopButton.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {
constexpr float KeyGap = 14, Margins = 40, LeastLabel = 10;
}

void VaelWorkshopButton::Layout() {
    auto& element = *Object().Get<Element>();
    const Element::Placement& place = element.Place();
    if (!label || place.lowAnchor != place.highAnchor) return; // a stretched button is laid out by its screen
    bool hasKey = key && key->Object().ActiveSelf();
    float width = place.size.x, face = place.size.y - Lip(primary);
    float keyWidth = hasKey ? key->Place().size.x + KeyGap : 0;
    float labelWidth = std::min(width - Margins - keyWidth, label->PreferredWidth() + 4);
    float left = (width - keyWidth - labelWidth) / 2;
    if (hasKey) {
        Vec2 size = key->Place().size;
        VaelWorkshopKit::Place(*key, left, (face - size.y) / 2, size.x, size.y);
    }
    VaelWorkshopKit::Place(label->GetElement(), left + keyWidth, 0, std::max(labelWidth, LeastLabel), face);
}

void VaelWorkshopButton::ShowState(bool enabled) {
    body->SetSprite(VaelWorkshopKit::Sprite(!enabled ? "dim" : primary ? "orange" : "key"));
    label->SetColour(!enabled ? VaelWorkshopKit::Muted() : primary ? Colour() : VaelWorkshopKit::Cream());
    if (!key) return;
    Text& name = *key->Object().InChildren<Text>();
    name.SetColour(enabled ? VaelWorkshopKit::Cream() : VaelWorkshopKit::Muted());
}
