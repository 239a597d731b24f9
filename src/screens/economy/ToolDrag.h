#pragma once
#include "engine/core/Event.h"
#include "rules/tools/VaelToolDefinition.h"
#include "ui/kit/UiKit.h"

/// A tool that is being dragged between shelf and belt: its picture follows the pointer. For a screen that
/// has elements on which tools can be dropped.
class ToolDrag {
public:
    std::string tool; ///< empty while nothing is dragged
    int from = -1;    ///< the belt slot; −1: from the shelf

    /// Call this once in each build of the screen.
    void Build(UiKit& kit, engine::Canvas& root);
    /// Lets the player drag the tool that `what` returns from this element; if it returns none, there is
    /// nothing to drag.
    void Offer(ElementEvents& events, int slot, std::function<ToolPtr()> what);
    void End();
    Event<> Changed; ///< raised when dragging begins or ends

private:
    void Move(const PointerEvent& event);

    Ref<engine::Image> ghost;
};
