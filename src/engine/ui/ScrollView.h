#pragma once
#include "engine/core/Event.h"
#include "engine/ui/Element.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

class ScrollBar;

/// An upright list of which only a part is in view. The player drags or throws it, or moves it with the wheel
/// or a scroll bar, and it stops at its ends. Hang the content from the top of the view's own element, and
/// give that element an `ElementClip`, which hides the rest. The content's vertical position is how far it is
/// scrolled, 0 at the top.
class ScrollView final : public Component {
    COMPONENT(ScrollView);

public:
    ScrollView();

    void SetContent(Element* element) { content = element; }
    Element* Content() const { return content; }
    /// Adds a scroll bar, which follows the list and moves it. With `hides`, the bar is hidden while the
    /// whole list is in view.
    void SetBar(ScrollBar* bar, bool hides = false);

    bool vertical = true;        ///< whether dragging and the wheel move the list
    bool inertia = true;         ///< whether a thrown list glides on
    float deceleration = 0.135f; ///< the share of a gliding list's speed that is left after one second
    float wheelStep = 120;       ///< units per notch of the wheel; 0 ignores the wheel

    float Position() const;        ///< units from the top
    void SetPosition(float units); ///< kept between 0 and `Range()`
    float Range() const;           ///< the largest position
    float Speed() const { return speed; }
    void StopMotion() { speed = 0; }
    void ScrollToTop() {
        StopMotion();
        SetPosition(0);
    }
    /// Moves the list as little as it takes to show an element inside it.
    void ScrollIntoView(const Element& item, float margin = 0);

    Event<> Moved;

private:
    friend class Interface;
    Element* Viewport() const { return Object().Get<Element>(); }
    void OnDisabled() override {
        StopMotion();
        dragged = false;
    }
    void Touch(PointerEvent&) { StopMotion(); }
    void Begin(PointerEvent& event);
    void Drag(PointerEvent& event);
    void End(PointerEvent&) { dragged = false; }
    void Wheel(PointerEvent& event);
    void FollowBar(float value);
    void Step(float seconds);

    Ref<Element> content;
    Ref<ScrollBar> bar;
    EventToken barToken;
    bool hidesBar = false, dragged = false;
    float speed = 0;                       // units per second, down the list
    float lastPosition = 0, lastRange = 0; // of the last frame
    float dragPosition = 0, dragPoint = 0; // when the drag began: the list's position, and the pointer's y
};

} // namespace engine
