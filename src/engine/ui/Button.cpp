#include "engine/ui/Button.h"

namespace engine {

Button::Button() {
    ElementEvents::Listen(Events().Clicked, this, &Button::OnClick);
    Events().Submitted.Add([self = Ref<Button>(this)] {
        if (self) self->Click();
    });
}

void Button::OnClick(PointerEvent& event) {
    if (event.button == PointerButton::Left) Click();
}

void Button::Click() {
    if (Running() && Usable()) Clicked();
}

} // namespace engine
