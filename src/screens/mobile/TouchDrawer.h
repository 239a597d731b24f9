#pragma once
#include "screens/mobile/TouchButton.h"

#include <vector>

/// The controls that a player seldom needs, in a drawer that slides out beside its handle. Owned by the touch
/// controls.
class TouchDrawer {
public:
    /// Adds its buttons to all, and to those that are named after what they do now.
    void Build(UiParent play, std::vector<Ref<TouchButton>>& buttons, std::vector<Ref<TouchButton>>& named);
    void Toggle();
    void Close() { open = false; }
    void Step(bool visible);
    float OpenAmount() const { return amount; }

private:
    void Slide(float to);

    Ref<TouchButton> handle;
    Ref<Element> body;
    bool open = false;
    float amount = 0;
};
