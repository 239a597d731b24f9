#include "ui/frontend/SimpleRow.h"
#include "ui/frontend/VaelSimpleKit.h"

namespace {
constexpr float Margin = 6; // units between the highlight and the band's edge
constexpr float DetailHeight = 30;
} // namespace

void SimpleRow::Place(float y, float height) {
    auto width = [&](float at) { return VaelSimpleKit::EdgeAt(edge, at) - Margin; };
    auto& element = *Object().Get<Element>();
    element.SetTopLeft(0, y, width(y), height);
    box->SetBand({0, height, -80, -80, width(y), width(y + height)});
    bar->GetElement().SetHeight(height);

    bool two = detail && !detail->GetText().empty();
    float size = title->Style().size, above = (height - (two ? DetailHeight : 0) - size) / 2;
    Element& line = title->GetElement();
    line.SetTopLeft(line.Place().position.x, above - 0.15f * size, line.Place().size.x, 1.3f * size);
    if (!detail) return;
    detail->Object().SetActive(two);
    Element& below = detail->GetElement();
    below.SetTopLeft(below.Place().position.x, above + size + 6, below.Place().size.x, 24);
}

void SimpleRow::SetDetail(std::string_view text, bool warns) {
    warning = warns;
    detail->SetText(text);
}

bool SimpleRow::Selected() const { return hover->Over() && !Object().Get<ElementEvents>()->Over(); }

void SimpleRow::LateUpdate() {
    using Kit = VaelSimpleKit;
    bool usable = button->Usable(), lit = usable && Lit();
    box->SetEnabled(lit);
    bar->SetEnabled(lit);
    title->SetColour(!usable ? Kit::Dimmed() : lit ? Colour() : Kit::Soft());
    const Colour& side = lit ? Kit::Cream() : Kit::Faint();
    if (detail) detail->SetColour(warning ? Kit::Red() : side);
    if (right) right->SetColour(side);
}
