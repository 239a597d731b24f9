#pragma once
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

enum class MoveDirection : uint8_t { Left, Right, Up, Down };

/// What happens to an element, for whoever wants to know. An event goes to the nearest object, from the
/// topmost graphic under the pointer upwards, where somebody listens to it; entering and leaving is told to
/// all of them. Handlers may rebuild or destroy the screen that is calling them.
///
///     object.GetOrAdd<ElementEvents>().Clicked.Add(this, &Card::OnClick);
class ElementEvents final : public Component {
    COMPONENT(ElementEvents);

public:
    using PointerNotice = Event<PointerEvent&>;
    PointerNotice Entered, Left;
    PointerNotice Pressed, Released; ///< a release goes to where the press went
    PointerNotice Clicked;           ///< pressed and released over the same listener, without a drag between
    PointerNotice DragReady;         ///< pressed where a drag may begin
    PointerNotice DragBegan, Dragged, DragEnded;
    PointerNotice Dropped; ///< something dragged was let go here; comes before its `DragEnded`
    PointerNotice Scrolled;

    /// Adds a method of a component that may end before its object's events do.
    template <class T>
    static void Listen(PointerNotice& notice, T* component, void (T::*method)(PointerEvent&)) {
        notice.Add([listener = Ref<T>(component), method](PointerEvent& event) {
            if (listener) (*listener.*method)(event);
        });
    }

    // From the selection: keyboard and pad.
    Event<> Selected, Deselected;
    Event<> Submitted, Cancelled;
    Event<MoveDirection> Moved; ///< an arrow, before the selection moves; it may be led elsewhere

    /// Whether the pointer is over this element or one below it.
    bool Over() const { return over && Running(); }

private:
    friend class EventSystem;
    bool over = false;
};

} // namespace engine
