#pragma once
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"

namespace engine {

class SceneObject;

enum class PointerButton : uint8_t { Left, Right, Middle };

/// What a pointer does to an element. Positions are pixels from the screen's lower left corner.
struct PointerEvent {
    int pointer = 0; ///< 0 is the mouse, others are fingers
    PointerButton button = PointerButton::Left;
    Vec2 position{0}, movement{0};
    Vec2 start{0};  ///< where the button went down
    Vec2 scroll{0}; ///< notches of the wheel
    int clicks = 0; ///< 2 is a double click
    bool dragging = false;
    Ref<SceneObject> over;    ///< the topmost element under the pointer
    Ref<SceneObject> pressed; ///< the object whose `Pressed` was raised
    Ref<SceneObject> dragged;
    /// Whether a drag begins only after a few pixels of movement. If a handler of `DragReady` clears this, it
    /// begins with the first movement.
    bool dragThreshold = true;
};

} // namespace engine
