#include "ui/frontend/SimpleSegments.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "ui/frontend/VaelSimpleKit.h"

void SimpleSegments::SetEnabled(bool on) {
    for (Cell& cell : cells) cell.button->SetInteractable(on);
}

void SimpleSegments::LateUpdate() {
    using Kit = VaelSimpleKit;
    constexpr float Glide = 16, Near = 0.2f;
    if (chosen < 0 || chosen >= int(cells.size())) return;
    const Element::Placement &cell = cells[size_t(chosen)].rect->Place(), &now = pill->Place();
    Vec2 goal(cell.position.x, cell.size.x), at(now.position.x, now.size.x);
    if (!shown || Distance(goal, at) < Near)
        at = goal;
    else
        at += (goal - at) * Ease(Glide, Time::UnscaledDelta());
    shown = true;
    pill->SetTopLeft(at.x, -now.position.y, at.y, now.size.y);

    bool usable = cells[0].button->Usable();
    rim->SetColour(usable ? Kit::Orange() : Kit::Dimmed());
    for (int i = 0; i < int(cells.size()); i++) {
        bool lit = cells[size_t(i)].hover->Over();
        cells[size_t(i)].word->SetColour(!usable       ? (i == chosen ? Kit::Faint() : Kit::Dimmed())
                                         : i == chosen ? Colour()
                                         : lit         ? Kit::Orange()
                                                       : Kit::Soft());
    }
}
