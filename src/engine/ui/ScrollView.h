#pragma once
#include "engine/core/Event.h"
#include "engine/ui/Element.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

class ScrollBar;

/// An upright list behind a window: dragged, thrown, moved by wheel and bar, and stopped at its ends. The
/// content hangs from the top of the view's own element, where an `ElementClip` cuts it; its vertical
/// position is how far it is scrolled, 0 at the top.
class ScrollView final : public Component {
    COMPONENT(ScrollView);

public:
    ScrollView();

    void SetContent(Element* element) { content = element; }
    Element* Content() const { return content; }
    /// Follows the list, and moves it. It hides while everything is in view, if told so.
    void SetBar(ScrollBar* bar, bool hides = false);

    bool vertical = true;        ///< whether it moves at all
    bool inertia = true;         ///< a thrown list glides on
    float deceleration = 0.135f; ///< the share of its speed that is left after a second
    float wheelStep = 120;       ///< units a notch, some three lines; 0 leaves the wheel to others

    float Position() const;        ///< units from the top
    void SetPosition(float units); ///< clamped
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
    float speed = 0;                       // units a second, down the list
    float lastPosition = 0, lastRange = 0; // of the last frame
    float dragPosition = 0, dragPoint = 0; // where the drag began, in the list and in the viewport
};

} // namespace engine
