#pragma once
#include "engine/core/Event.h"
#include "rules/tools/VaelToolDefinition.h"
#include "ui/kit/UiKit.h"

/// A tool that is dragged between shelf and belt: its picture follows the pointer. For a screen on whose
/// elements tools may be dropped.
class ToolDrag {
public:
    std::string tool; ///< empty while nothing is dragged
    int from = -1;    ///< the belt slot; −1: from the shelf

    /// Once in each build of the screen.
    void Build(UiKit& kit, engine::Canvas& root);
    /// Lets the tool that `what` names be dragged from there; none: nothing is to be dragged.
    void Offer(ElementEvents& events, int slot, std::function<ToolPtr()> what);
    void End();
    Event<> Changed; ///< begun or ended

private:
    void Move(const PointerEvent& event);

    Ref<engine::Image> ghost;
};
