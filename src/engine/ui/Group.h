#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// Fades an element and all below it, and can keep them from being used.
class Group final : public Component {
    COMPONENT(Group);

public:
    Group();

    /// The group's own opacity. What is drawn is also multiplied by that of the groups above.
    float Alpha() const { return alpha; }
    void SetAlpha(float value);
    /// Whether controls on this object and below it work. A single group is enough to disable them.
    bool Interactable() const { return interactable; }
    void SetInteractable(bool on) { interactable = on; }
    /// Whether the pointer hits this element and those below it in the tree. If not, it reaches whatever is
    /// drawn behind them.
    bool TakesPointer() const { return takesPointer; }
    void SetTakesPointer(bool on) { takesPointer = on; }
    /// Makes the groups above have no effect on this one and everything below it.
    void SetIgnoresParents(bool on);
    bool IgnoresParents() const { return ignoresParents; }

private:
    void OnEnabled() override { element->MarkChanged(); }
    void OnDisabled() override { element->MarkChanged(); }

    Element* element;
    float alpha = 1;
    bool interactable = true, takesPointer = true, ignoresParents = false;
};

} // namespace engine
