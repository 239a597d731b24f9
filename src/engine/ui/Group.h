#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// Fades an element and all below it, and can keep them from being used.
class Group final : public Component {
    COMPONENT(Group);

public:
    Group();

    /// Multiplied down the tree.
    float Alpha() const { return alpha; }
    void SetAlpha(float value);
    /// Whether controls below work. Any group above that says no wins.
    bool Interactable() const { return interactable; }
    void SetInteractable(bool on) { interactable = on; }
    /// Whether the pointer hits what is below; else it reaches what lies behind.
    bool TakesPointer() const { return takesPointer; }
    void SetTakesPointer(bool on) { takesPointer = on; }
    /// Groups above it don't count.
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
