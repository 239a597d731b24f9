#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// Elements below this one in the tree are drawn only within its rectangle, and the pointer hits them only
/// there. If the rectangle is turned, the smallest upright one around it counts instead. With a radius, what
/// is drawn has round corners, except graphics with a material of their own; a large radius makes a pill.
class ElementClip final : public Component {
    COMPONENT(ElementClip);

public:
    ElementClip();

    float Radius() const { return radius; }
    void SetRadius(float units);

private:
    void OnEnabled() override { element->MarkChanged(); }
    void OnDisabled() override { element->MarkChanged(); }

    Element* element;
    float radius = 0;
};

} // namespace engine
