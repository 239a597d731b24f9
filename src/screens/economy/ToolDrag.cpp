#include "screens/economy/ToolDrag.h"
#include "screens/economy/ShopPanel.h"

void ToolDrag::Build(UiKit& kit, engine::Canvas& root) {
    ghost = kit.Image(root, "Dragged tool", nullptr, Colour());
    ghost->SetEnabled(false);
    ghost->GetElement().Object().MoveToBack();
}

void ToolDrag::Offer(ElementEvents& events, int slot, std::function<ToolPtr()> what) {
    events.DragBegan.Add([this, slot, what = std::move(what)](PointerEvent& event) {
        ToolPtr dragged = what();
        if (!dragged) return;
        tool = dragged->toolId;
        from = slot;
        ShowPicture(*ghost, dragged->icon);
        ghost->GetElement().SetPlace(
            {.lowAnchor = Vec2(0), .highAnchor = Vec2(0), .size = Vec2(100), .turn = dragged->iconRotation});
        Move(event);
        Changed();
    });
    events.Dragged.Add([this](PointerEvent& event) { Move(event); });
    events.DragEnded.Add([this](PointerEvent&) { End(); });
}

void ToolDrag::Move(const PointerEvent& event) {
    if (tool.empty()) return;
    Element& canvas = *ghost->GetElement().Parent();
    ghost->GetElement().SetPosition(canvas.FromScreen(event.position) -
                                    Vec2(canvas.Rect().x, canvas.Rect().y));
}

void ToolDrag::End() {
    if (tool.empty()) return;
    tool.clear();
    from = -1;
    ghost->SetEnabled(false);
    Changed();
}
