#pragma once
#include "engine/ui/ElementEvents.h"
#include "engine/ui/Graphic.h"

#include <optional>

namespace engine {

/// How a control shows its state: what its graphic's colours are multiplied with, also beyond 1.
struct StateColours {
    Colour normal, highlighted, pressed, selected, disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float multiplier = 1;
    float fadeSeconds = 0.1f;
    bool operator==(const StateColours&) const = default;
};

enum class Navigation : uint8_t { None, Automatic };

/// What controls have in common: a state that can be seen, and a place in the selection.
class Selectable : public Component {
    COMPONENT(Selectable);

public:
    enum class State : uint8_t { Normal, Highlighted, Pressed, Selected, Disabled };

    bool Interactable() const { return interactable; } ///< its own flag
    void SetInteractable(bool on);
    /// Whether the control can be used: by its own flag, and by those of the groups above it.
    bool Usable() const;

    /// The graphic that shows the state; by default the one on the same object.
    void SetTarget(Graphic* graphic);
    Graphic* Target() const;
    /// None: it looks the same in every state.
    void SetColours(std::optional<StateColours> value);
    const std::optional<StateColours>& Colours() const { return colours; }

    /// Whether arrows and pads reach it; they go to the nearest control in their direction.
    Navigation navigation = Navigation::Automatic;
    /// It is wide: up and down lead to the first of several that stand side by side.
    bool leadsToFirst = false;
    /// The next control there on the same screen; none when nothing lies there.
    Selectable* Neighbour(MoveDirection direction) const;

    State GetState() const;
    /// Between a press on it and its release, wherever the pointer is by then.
    bool Held() const { return held; }
    void Select();

protected:
    Selectable();

    /// Where its events come from: the object's own.
    ElementEvents& Events() const { return *events; }
    /// An arrow that the control uses up itself, as a slider does.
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
