#pragma once
#include "engine/ui/Element.h"

namespace engine {

/// Lays the children of its element out one after the other, from the top down or in rows of several columns.
/// It does so before the canvas is drawn, and whenever `Arrange` is called.
class Stack final : public Component {
    COMPONENT(Stack);

public:
    Vec2 spacing{0};
    Vec4 padding{0}; ///< left, bottom, right, top
    /// The size of every child. A width of 0 shares the stack's width among the columns; a height of 0 keeps
    /// the child's own.
    Vec2 cell{0};
    int columns = 1;
    /// Whether the element gets the height that its children need.
    bool fitsHeight = true;

    void Arrange();

private:
    void OnEnabled() override;
};

} // namespace engine
