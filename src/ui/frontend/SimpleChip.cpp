#include "ui/frontend/SimpleChip.h"
#include "engine/maths/Scalar.h"
#include "ui/frontend/VaelSimpleKit.h"
#include "ui/theme/VaelUiTheme.h"

void SimpleChip::SetLabel(std::string_view text) {
    if (label->GetText() == text) return;
    label->SetText(text);
    Layout();
}

float SimpleChip::Width() const { return Object().Get<Element>()->Place().size.x; }

void SimpleChip::Layout() {
    constexpr float Gap = 12;
    auto& element = *Object().Get<Element>();
    float height = element.Place().size.y, pad = RoundHalfEven(height * 0.33f);
    float letters = label->PreferredWidth() + 2, content = letters;
    if (icon) content += icon->GetElement().Place().size.x + Gap;
    if (cap) content += cap->Place().size.x + Gap;

    float total = std::max(width, content + 2 * pad), x = (total - content) / 2;
    if (icon) {
        Vec2 size = icon->GetElement().Place().size;
        icon->GetElement().SetTopLeft(x, (height - size.y) / 2, size.x, size.y);
        x += size.x + Gap;
    }
    label->GetElement().SetTopLeft(x, 0, letters, height);
    if (cap) {
        Vec2 size = cap->Place().size;
        cap->SetTopLeft(x + letters + Gap, (height - size.y) / 2, size.x, size.y);
    }
    element.SetWidth(total);
}

void SimpleChip::LateUpdate() {
    using Kit = VaelSimpleKit;
    constexpr Colour DimmedOrange = Colour::Bytes(120, 70, 48), Nothing{0, 0, 0, 0};
    const VaelUiTheme& theme = VaelUiTheme::Current();
    bool usable = button->Usable(), lit = usable && hover->Over();
    fill->SetColour(!primary ? theme.simpleChipFill : usable ? Kit::Orange() : DimmedOrange);
    if (lit)
        rim->SetColour(primary ? Colour() : Kit::Orange());
    else
        rim->SetColour(primary ? Nothing : theme.simpleChipRim);
    label->SetColour(!usable   ? Kit::Dimmed()
                     : primary ? Kit::Ink()
                     : picked  ? Kit::Orange()
                     : lit     ? Colour()
                               : Kit::Cream());
    if (icon) icon->SetAlpha(usable ? 1 : 0.4f);
}
