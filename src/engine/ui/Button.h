#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

/// A control that does something when it is clicked, or pressed by key or pad.
class Button final : public Selectable {
    COMPONENT(Button, Selectable);

public:
    Button();

    Event<> Clicked;
    /// Does what a click does; nothing while the button can't be used.
    void Click();

private:
    void OnClick(PointerEvent& event);
};

} // namespace engine
