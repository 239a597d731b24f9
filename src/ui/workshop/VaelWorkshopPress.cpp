#include "ui/workshop/VaelWorkshopPress.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"

namespace {
// A control's scale while it is pressed, and while it is under the pointer or `focus` is shown.
constexpr float Pressed = 0.94f, Near = 1.04f;
constexpr float Rate = 20, Settled = 0.0005f;
} // namespace

VaelWorkshopPress::VaelWorkshopPress() : events(Object().GetOrAdd<ElementEvents>()) {
    events->Selected.Add([self = Ref<VaelWorkshopPress>(this)] {
        if (self && self->focus) self->focus->SetEnabled(!self->events->Over());
    });
    events->Deselected.Add([self = Ref<VaelWorkshopPress>(this)] {
        if (self && self->focus) self->focus->SetEnabled(false);
    });
}

void VaelWorkshopPress::Update() {
    auto* control = Object().Get<Selectable>();
    bool usable = control && control->Usable(),
         held = usable && control->GetState() == Selectable::State::Pressed;
    bool near = events->Over() || (focus && focus->Enabled());
    float target = !usable ? 1 : held ? Pressed : near ? Near : 1;
    if (std::abs(scale - target) < Settled) return;
    scale += (target - scale) * Ease(Rate, Time::UnscaledDelta());
    Object().Get<Element>()->SetScale(scale);
}

void VaelWorkshopPress::OnDisabled() {
    scale = 1;
    if (auto* element = Object().Get<Element>()) element->SetScale(1); // null while it is being destroyed
    if (focus) focus->SetEnabled(false);
}
