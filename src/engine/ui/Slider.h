#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

/// A control for picking a value along a track. It sets the anchors of two elements: the fill reaches from
/// the track's left end to the value, and the handle stands at the value.
class Slider final : public Selectable {
    COMPONENT(Slider, Selectable);

public:
    Slider();

    void SetRange(float low, float high);
    float Low() const { return low; }
    float High() const { return high; }
    float Value() const { return value; }
    void SetValue(float value);
    void SetValueSilently(float value);
    void SetFill(Element* element);
    void SetHandle(Element* element);

    Event<float> Changed;

private:
    bool TakesMove(MoveDirection direction) override;
    void Grab(PointerEvent& event);
    void Follow(PointerEvent& event);
    float ShareAt(Vec2 pixel) const;
    void Place();

    Ref<Element> fill, handle;
    float low = 0, high = 1, value = 0;
    float grabbed = 0; // from the pointer to the handle's middle, as a share of the track
};

} // namespace engine
