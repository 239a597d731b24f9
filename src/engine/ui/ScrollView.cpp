#include "engine/ui/ScrollView.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ElementEvents.h"
#include "engine/ui/ScrollBar.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float SlowestGlide = 1; // units per second; a slower list stops

// How fast `speed` adapts to the movement of a list that is dragged, as a rate per second.
constexpr float SpeedRate = 10;

} // namespace

ScrollView::ScrollView() {
    auto& events = Object().GetOrAdd<ElementEvents>();
    ElementEvents::Listen(events.DragReady, this, &ScrollView::Touch);
    ElementEvents::Listen(events.DragBegan, this, &ScrollView::Begin);
    ElementEvents::Listen(events.Dragged, this, &ScrollView::Drag);
    ElementEvents::Listen(events.DragEnded, this, &ScrollView::End);
    ElementEvents::Listen(events.Scrolled, this, &ScrollView::Wheel);
}

float ScrollView::Position() const { return content ? content->Place().position.y : 0; }

float ScrollView::Range() const {
    return content ? std::max(0.0f, content->RectSize().y - Viewport()->RectSize().y) : 0;
}

void ScrollView::SetPosition(float units) {
    if (content) content->SetPosition({content->Place().position.x, Clamp(units, 0.0f, Range())});
}

void ScrollView::SetBar(ScrollBar* value, bool hides) {
    if (bar) bar->Changed.Remove(barToken);
    bar = value;
    hidesBar = hides;
    if (bar)
        barToken = bar->Changed.Add([self = Ref<ScrollView>(this)](float share) {
            if (self) self->FollowBar(share);
        });
}

void ScrollView::FollowBar(float value) {
    StopMotion();
    SetPosition((1 - value) * Range());
}

void ScrollView::ScrollIntoView(const Element& item, float margin) {
    if (!content) return;
    engine::Rect rect = item.Rect(), window = Viewport()->Rect();
    float low = 1e9f, high = -1e9f;
    for (Vec2 corner : {Vec2(rect.x, rect.y), Vec2(rect.Right(), rect.y), Vec2(rect.x, rect.Top()),
                        Vec2(rect.Right(), rect.Top())}) {
        float y = item.PointTo(*Viewport(), corner).y;
        low = std::min(low, y - margin);
        high = std::max(high, y + margin);
    }
    float move = high > window.Top() ? window.Top() - high
                 : low < window.y    ? std::min(window.y - low, window.Top() - high)
                                     : 0;
    if (move == 0) return;
    StopMotion();
    SetPosition(Position() + move);
}

// Pointer

void ScrollView::Begin(PointerEvent& event) {
    if (event.button != PointerButton::Left || !vertical || !content) return;
    dragged = true;
    dragPosition = Position();
    dragPoint = Viewport()->FromScreen(event.position).y;
}

void ScrollView::Drag(PointerEvent& event) {
    if (dragged) SetPosition(dragPosition + Viewport()->FromScreen(event.position).y - dragPoint);
}

void ScrollView::Wheel(PointerEvent& event) {
    if (!vertical || wheelStep == 0) return;
    StopMotion();
    SetPosition(Position() - event.scroll.y * wheelStep);
}

// Frame

void ScrollView::Step(float seconds) {
    if (!content) return;
    float range = Range();
    if (dragged && seconds > 0) {
        speed += ((Position() - lastPosition) / seconds - speed) * Ease(SpeedRate, seconds);
    } else if (speed != 0) {
        speed *= std::pow(deceleration, seconds);
        float wanted = Position() + speed * seconds;
        if (!inertia || std::abs(speed) < SlowestGlide || wanted < 0 || wanted > range) speed = 0;
        SetPosition(inertia ? wanted : Position());
    }
    if (Position() > range) SetPosition(range); // the list has shrunk
    if (bar) {
        bar->SetHandleSize(range > 0 ? Viewport()->RectSize().y / content->RectSize().y : 1);
        bar->SetValueSilently(range > 0 ? 1 - Position() / range : 1);
        if (hidesBar) bar->Object().SetActive(range > 0.5f);
    }
    bool moved = Position() != lastPosition || range != lastRange;
    lastPosition = Position();
    lastRange = range;
    if (moved) Moved();
}

} // namespace engine
