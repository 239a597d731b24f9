#pragma once
#include "engine/core/Event.h"
#include "rules/tools/VaelToolDefinition.h"
#include "ui/kit/UiKit.h"

/// A tool that the player is dragging between shelf and belt: its picture follows the pointer. For screens
/// with elements on which tools can be dropped.
class ToolDrag {
public:
    std::string tool; ///< empty while nothing is dragged
    int from = -1;    ///< the belt slot that it comes from; −1: the shelf

    /// Call this once in each build of the screen.
    void Build(UiKit& kit, engine::Canvas& root);
    /// Lets the player drag a tool away from the element with these events. `slot` is its belt slot, or −1 on
    /// the shelf; `what` returns the tool, or null if there is none to drag.
    void Offer(ElementEvents& events, int slot, std::function<ToolPtr()> what);
    void End();
    Event<> Changed; ///< raised when dragging begins or ends

private:
    void Move(const PointerEvent& event);

    Ref<engine::Image> ghost;
};
