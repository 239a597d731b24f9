#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

/// An upright bar whose handle shows which part of a list is in view. The bar places the handle by its
/// anchors.
class ScrollBar final : public Selectable {
    COMPONENT(ScrollBar, Selectable);

public:
    ScrollBar();

    void SetHandle(Element* element);
    float Value() const { return value; } ///< 0 at the bottom, 1 at the top
    void SetValue(float value);
    void SetValueSilently(float value);
    void SetHandleSize(float share); ///< the share of the bar that the handle covers

    Event<float> Changed;

private:
    bool TakesMove(MoveDirection direction) override;
    void Grab(PointerEvent& event);
    void Follow(PointerEvent& event);
    float ShareAt(Vec2 pixel) const;
    void Place();

    Ref<Element> handle;
    float value = 1, size = 1;
    float grabbed = 0; // from the pointer to the handle's lower end, as a share of the bar
};

} // namespace engine
