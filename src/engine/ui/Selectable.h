#pragma once
#include "engine/ui/ElementEvents.h"
#include "engine/ui/Graphic.h"

#include <optional>

namespace engine {

/// How a control shows its state: the colours by which its graphic is multiplied, with values that may exceed
/// 1.
struct StateColours {
    Colour normal, highlighted, pressed, selected, disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float multiplier = 1;
    float fadeSeconds = 0.1f;
    bool operator==(const StateColours&) const = default;
};

enum class Navigation : uint8_t { None, Automatic };

/// The base of all controls. It shows their state, and lets arrow keys and the gamepad select them.
class Selectable : public Component {
    COMPONENT(Selectable);

public:
    enum class State : uint8_t { Normal, Highlighted, Pressed, Selected, Disabled };

    bool Interactable() const { return interactable; } ///< the control's own flag; see `Usable`
    void SetInteractable(bool on);
    /// Whether the control can be used: its own flag and those of the groups above it allow it.
    bool Usable() const;

    /// The graphic that shows the state; by default the one on the same object.
    void SetTarget(Graphic* graphic);
    Graphic* Target() const;
    /// Without colours, the control looks the same in every state.
    void SetColours(std::optional<StateColours> value);
    const std::optional<StateColours>& Colours() const { return colours; }

    /// With `None`, this control isn't selected by arrow keys, the gamepad or a press of the pointer.
    Navigation navigation = Navigation::Automatic;
    /// For a wide control: up and down lead from it to the first of several controls that stand side by side.
    bool leadsToFirst = false;
    /// The next control in this direction on the same screen; null if there is none.
    Selectable* Neighbour(MoveDirection direction) const;

    State GetState() const;
    /// Whether the control was pressed and not yet released, wherever the pointer is by now.
    bool Held() const { return held; }
    void Select();

protected:
    Selectable();

    /// The events of the control's own object.
    ElementEvents& Events() const { return *events; }
    /// Returns whether the control uses this arrow itself, as a slider does. If so, the selection stays.
    virtual bool TakesMove(MoveDirection direction) { return false; }

private:
    friend class EventSystem;
    friend class Interface;
    void OnDisabled() override { held = false; }
    void Press(PointerEvent& event);
    void Release(PointerEvent& event);
    void ShowState();

    ElementEvents* events;
    Ref<Graphic> target;
    std::optional<StateColours> colours = StateColours{};
    std::optional<State> shown;
    bool interactable = true, held = false;
};

} // namespace engine
