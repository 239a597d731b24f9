#pragma once
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

enum class MoveDirection : uint8_t { Left, Right, Up, Down };

/// The events of an element. Most pointer events go to the nearest object with a handler for them, from the
/// topmost graphic under the pointer up the tree. `Entered` and `Left` go to every object up the tree.
/// Handlers may rebuild or destroy the screen that is calling them.
///
///     object.GetOrAdd<ElementEvents>().Clicked.Add(this, &Card::OnClick);
class ElementEvents final : public Component {
    COMPONENT(ElementEvents);

public:
    using PointerNotice = Event<PointerEvent&>;
    PointerNotice Entered, Left;
    PointerNotice Pressed, Released; ///< `Released` goes up the tree from the object that got `Pressed`
    PointerNotice Clicked;           ///< pressed and released over the same listener, without a drag between
    PointerNotice DragReady;         ///< pressed where a drag may begin
    PointerNotice DragBegan, Dragged, DragEnded; ///< go to what is dragged, wherever the pointer is
    PointerNotice Dropped; ///< something dragged was let go here; comes before its `DragEnded`
    PointerNotice Scrolled;

    /// Adds a method of a component as a handler. The component may be destroyed before this element.
    template <class T>
    static void Listen(PointerNotice& notice, T* component, void (T::*method)(PointerEvent&)) {
        notice.Add([listener = Ref<T>(component), method](PointerEvent& event) {
            if (listener) (*listener.*method)(event);
        });
    }

    // Events of the selected element, mostly from keyboard and gamepad
    Event<> Selected, Deselected;
    Event<> Submitted, Cancelled;
    /// Raised for each arrow, from keys or gamepad, before it moves the selection. A handler may select
    /// another element instead.
    Event<MoveDirection> Moved;

    /// Whether the pointer has entered this element or one below it, and hasn't left since.
    bool Over() const { return over && Running(); }

private:
    friend class EventSystem;
    bool over = false;
};

} // namespace engine
