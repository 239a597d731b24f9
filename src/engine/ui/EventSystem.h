#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/ui/ElementEvents.h"

#include <span>

namespace engine {

class ButtonState;

/// Turns the input of pointers, keyboard and gamepad into events of the elements, and stores which element is
/// selected. It runs once a frame, right after the devices were read. While the cursor is locked, the mouse
/// touches no element.
class EventSystem {
public:
    /// The element that keys and gamepad act on; null if none is selected, or the selected one is inactive or
    /// destroyed.
    static SceneObject* Selected();
    /// Null clears the selection. The old element's `Deselected` is raised before the new one's `Selected`.
    static void Select(SceneObject* object);
    /// To be called when a screen opens or closes. An arrow or stick that is held at that moment, perhaps by
    /// a player who is walking, must be let go before it can move the selection.
    static void ForgetHeld();
    /// Whether the player holds an arrow or stick that can move the selection.
    static bool ArrowHeld();

    /// The topmost element that takes the pointer at a point of the screen.
    static SceneObject* ElementAt(Vec2 pixel);
    /// Whether a pointer is over any element; 0 is the mouse.
    static bool PointerOverElement(int pointer = 0);

    // Called by `Interface`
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
