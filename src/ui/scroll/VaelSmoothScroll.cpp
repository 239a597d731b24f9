#include "ui/scroll/VaelSmoothScroll.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ScrollView.h"

namespace {
constexpr float Near = 0.5f; // a list that is this near to a position, in units, counts as being there
}

VaelSmoothScroll::VaelSmoothScroll() : scroll(Object().GetOrAdd<ScrollView>()), step(scroll->wheelStep) {
    scroll->wheelStep = 0;
    ElementEvents::Listen(Object().GetOrAdd<ElementEvents>().Scrolled, this, &VaelSmoothScroll::Wheel);
}

void VaelSmoothScroll::Wheel(PointerEvent& event) {
    if (!Running() || !scroll || !scroll->Content() || !scroll->vertical) return;
    Vec2 notches = event.scroll;
    float down = std::abs(notches.x) > std::abs(notches.y) ? notches.x : -notches.y;
    placed = scroll->Position();
    if (!gliding) target = placed;
    target = Clamp(target + down * step, 0.0f, scroll->Range());
    scroll->StopMotion();
    gliding = !Approximately(placed, target);
}

void VaelSmoothScroll::Update() {
    if (!gliding) return;
    gliding = scroll && scroll->Content() && std::abs(scroll->Position() - placed) <= Near;
    if (!gliding) return;
    target = Clamp(target, 0.0f, scroll->Range());
    placed += (target - placed) * Ease(ease, Time::UnscaledDelta());
    if (std::abs(target - placed) < Near) {
        placed = target;
        gliding = false;
    }
    scroll->SetPosition(placed);
}
