#pragma once
#include "screens/mobile/TouchLayout.h"

#include <vector>

/// The controls that players seldom need, in a drawer that slides out next to its handle. Owned by
/// `VaelTouchControls`.
class TouchDrawer {
public:
    /// Adds its buttons to `buttons`, and those whose labels change with what they do also to `named`.
    void Build(UiParent play, std::vector<Ref<TouchButton>>& buttons, std::vector<Ref<TouchButton>>& named);
    void Toggle();
    void Close() { open = false; }
    /// `hasView`: whether the player can switch to another view now.
    void Step(bool visible, bool hasView);
    float OpenAmount() const { return amount; }

private:
    void Arrange();
    void Slide(float to);

    TouchLayout::Options layout;
    std::vector<Ref<TouchButton>> items;
    Ref<TouchButton> handle, view;
    Ref<Element> body;
    bool open = false;
    float amount = 0;
};
