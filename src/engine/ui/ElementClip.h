#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// Hides what lies below this element and outside of its rectangle, from the eye and from the pointer. With a
/// radius, the corners are round; a large one makes a pill.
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
