#include "engine/ui/Selectable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Group.h"
#include "engine/ui/ScrollView.h"

#include <utility>

namespace engine {

namespace {

struct Box {
    Vec2 middle, half;

    explicit Box(const Element& element) {
        engine::Rect area = element.Rect();
        Vec2 low = element.ToScreen({area.x, area.y}), high = element.ToScreen({area.Right(), area.Top()});
        middle = (low + high) / 2.0f;
        half = glm::abs(high - low) / 2.0f;
    }
    bool Holds(Vec2 point) const {
        Vec2 apart = glm::abs(point - middle);
        return apart.x <= half.x && apart.y <= half.y;
    }
};

/// Whether `place`, a point of the screen on `item`, is hidden because a list has scrolled it out of view.
/// Always false if `from` is in the same list, as the selection may move on to items that are out of view
/// there.
bool HiddenFrom(const SceneObject& from, const SceneObject& item, Vec2 place) {
    auto* clip = item.InParents<ElementClip>();
    if (!clip || from.IsUnder(clip->Object())) return false;
    if (clip->Running() && !Box(*clip->Object().Get<Element>()).Holds(place)) return true;
    const SceneObject* above = clip->Object().Parent();
    return above && HiddenFrom(from, *above, place);
}

} // namespace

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

// Weighs how far ahead each control is against how far it lies to the side. Controls that are at least partly
// straight ahead don't count as lying to the side; if several of those are equally far ahead, the one with
// the nearest middle wins. Up or down from a wide control that is in a list or has `leadsToFirst`, the one
// nearest to its left end wins instead. In a list, the selection goes on to the list's end before it leaves
// the list, even if a control outside is nearer than the next item, which may be scrolled out of view.
Selectable* Selectable::Neighbour(MoveDirection direction) const {
    constexpr Vec2 Ways[] = {{-1, 0}, {1, 0}, {0, 1}, {0, -1}};
    Vec2 way = Ways[int(direction)];
    auto* own = Object().Get<Element>();
    Canvas* canvas = own ? own->GetCanvas() : nullptr;
    if (!canvas) return nullptr;
    const Canvas* screen = &canvas->Root();
    // Gaps ahead count as at least `Least` pixels. `MiddleWeight` is how much the distance between the
    // middles counts, compared with a distance to the side.
    constexpr float Least = 1, MiddleWeight = 0.01f;
    const Box from(*own);
    const int along = way.x != 0 ? 0 : 1, across = 1 - along;
    const auto* list = Object().InParents<ScrollView>();
    Selectable* best = nullptr;
    std::pair<bool, float> bestScore; // of `best`: whether it follows in the same list, then how near it is
    for (Selectable* other : FindAll<Selectable>()) {
        if (other == this || other->navigation == Navigation::None || !other->Usable()) continue;
        auto* element = other->Object().Get<Element>();
        canvas = element ? element->GetCanvas() : nullptr;
        if (!canvas || &canvas->Root() != screen || !screen->Running() || !screen->Shown()) continue;
        Box to(*element);
        Vec2 apart = to.middle - from.middle, gap = glm::abs(apart) - from.half - to.half;
        // The other control's middle must lie beyond this one's edge.
        if (apart[along] * way[along] <= from.half[along]) continue;
        // In this direction, the other control must not span the whole of this one.
        if (gap[along] <= -2 * from.half[along]) continue;
        bool heads = (list || leadsToFirst) && across == 0 && from.half.x > 2 * to.half.x;
        float middles = std::abs(apart[across] + (heads ? from.half.x - to.half.x : 0)),
              ahead = std::max(gap[along], Least),
              aside = std::max(gap[across], 0.0f) + MiddleWeight * middles;
        bool follows = list && gap[across] <= 0 && other->Object().IsUnder(list->Object());
        std::pair score(follows, ahead / (ahead * ahead + aside * aside));
        if (score > bestScore && !HiddenFrom(Object(), other->Object(), to.middle)) {
            bestScore = score;
            best = other;
        }
    }
    return best;
}

} // namespace engine
