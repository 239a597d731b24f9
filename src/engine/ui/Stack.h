#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// Lays the children of its element out one after the other, from the top down or in rows of several columns.
/// It does so before the canvas is drawn, and at once when asked.
class Stack final : public Component {
    COMPONENT(Stack);

public:
    Vec2 spacing{0};
    Vec4 padding{0}; ///< left, bottom, right, top
    /// Cells of this size in place of the children's own; a width of 0 divides the stack's.
    Vec2 cell{0};
    int columns = 1;
    /// The element gets the height that its children take.
    bool fitsHeight = true;

    void Arrange();

private:
    void OnEnabled() override;
};

} // namespace engine
