#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

/// A value picked along a track. The fill's right anchor and the handle's anchors follow it within their parents.
class Slider final : public Selectable {
    COMPONENT(Slider, Selectable);

public:
    void SetRange(float low, float high);
    float Low() const { return low; }
    float High() const { return high; }
    void SetWhole(bool on); ///< only whole numbers
    float Value() const { return value; }
    void SetValue(float value);
    void SetValueSilently(float value);
    void SetFill(Element* element);
    void SetHandle(Element* element);

    Event<float> Changed;

private:
    void OnCreated() override;
    void Follow(const PointerEvent& event);
    void Place();

    Ref<Element> fill, handle;
    float low = 0, high = 1, value = 0;
    float grabbed = 0; // where on the handle the pointer took it, as a share of the track
    bool whole = false;
};

} // namespace engine
