#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/ui/ElementEvents.h"

#include <span>

namespace engine {

class ButtonState;

/// Carries pointer, keyboard and pad to the elements, and keeps the one that is selected. It always exists;
/// with the cursor locked the mouse touches no element. Once a frame, right after the devices were read.
class EventSystem {
public:
    /// The element that keys and pads act on; none when there is none, or it was hidden or destroyed.
    static SceneObject* Selected();
    /// None clears the selection. The old one is told first.
    static void Select(SceneObject* object);
    /// For whoever shows something new: an arrow or stick that is held now, as by somebody who walks, moves
    /// the selection only once it was let go.
    static void ForgetHeld();
    /// Whether an arrow or stick moves the selection now.
    static bool ArrowHeld();

    /// The topmost element that takes the pointer at a point of the screen, as it is drawn.
    static SceneObject* ElementAt(Vec2 pixel);
    /// Whether a pointer is over any element; 0 is the mouse.
    static bool PointerOverElement(int pointer = 0);

    // For the frame loop.
    static void Step();
    static void Reset();

private:
    static void Hover(int id, SceneObject* over, PointerEvent event);
    static void MovePointer(int id, Vec2 position, std::span<const ButtonState* const> buttons, Vec2 scroll);
    static void RemovePointer(int id);
    static void Navigate();
    static void Move(SceneObject& object, MoveDirection direction);
};

} // namespace engine
