#include "engine/ui/Selectable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Group.h"

namespace engine {

Selectable::Selectable() : events(&Object().GetOrAdd<ElementEvents>()) {
    ElementEvents::Listen(events->Pressed, this, &Selectable::Press);
    ElementEvents::Listen(events->Released, this, &Selectable::Release);
}

void Selectable::Press(PointerEvent& event) {
    if (event.button == PointerButton::Left) held = true;
}
void Selectable::Release(PointerEvent& event) {
    if (event.button == PointerButton::Left) held = false;
}

void Selectable::SetInteractable(bool on) { interactable = on; }

bool Selectable::Usable() const {
    if (!interactable) return false;
    for (Group* group = Object().InParents<Group>(); group;) {
        if (group->Enabled() && !group->Interactable()) return false;
        SceneObject* above = group->Object().Parent();
        if (group->IgnoresParents() || !above) return true;
        group = above->InParents<Group>();
    }
    return true;
}

void Selectable::SetTarget(Graphic* graphic) {
    target = graphic;
    shown.reset();
}

Graphic* Selectable::Target() const { return target ? target.Get() : Object().Get<Graphic>(); }

void Selectable::SetColours(std::optional<StateColours> value) {
    if (colours == value) return;
    colours = value;
    shown.reset();
}

Selectable::State Selectable::GetState() const {
    if (!Usable()) return State::Disabled;
    if (held && events->Over()) return State::Pressed;
    if (EventSystem::Selected() == &Object()) return State::Selected;
    return events->Over() ? State::Highlighted : State::Normal;
}

void Selectable::ShowState() {
    State state = GetState();
    if (shown == state) return;
    bool first = !shown;
    shown = state;
    Graphic* graphic = Target();
    if (!graphic || !colours) return;
    const Colour all[] = {colours->normal, colours->highlighted, colours->pressed, colours->selected,
                          colours->disabled};
    graphic->SetTint(all[int(state)] * colours->multiplier, first ? 0 : colours->fadeSeconds);
}

void Selectable::Select() { EventSystem::Select(&Object()); }

// Weighs the distance to each control's middle against how far it lies aside.
Selectable* Selectable::Neighbour(MoveDirection direction) const {
    constexpr Vec2 Ways[] = {{-1, 0}, {1, 0}, {0, 1}, {0, -1}};
    Vec2 way = Ways[int(direction)];
    auto* own = Object().Get<Element>();
    Canvas* canvas = own ? own->GetCanvas() : nullptr;
    if (!canvas) return nullptr;
    const Canvas* screen = &canvas->Root();
    engine::Rect rect = own->Rect();
    Vec2 from = own->ToScreen(rect.Centre() + way * Vec2(rect.width, rect.height) * 0.5f);
    Selectable* best = nullptr;
    float bestScore = 0;
    for (Selectable* other : FindAll<Selectable>()) {
        if (other == this || other->navigation == Navigation::None || !other->Usable()) continue;
        auto* element = other->Object().Get<Element>();
        canvas = element ? element->GetCanvas() : nullptr;
        if (!canvas || &canvas->Root() != screen || !screen->Running() || !screen->Shown()) continue;
        Vec2 to = element->ToScreen(element->Rect().Centre()) - from;
        float score = Dot(to, way) / std::max(Dot(to, to), 1e-6f);
        if (Dot(to, way) > 0 && score > bestScore) bestScore = score, best = other;
    }
    return best;
}

} // namespace engine
