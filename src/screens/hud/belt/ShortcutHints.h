#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"

class VaelToolbelt;
class VaelWalker;

/// A column of keys at the right edge of the screen, each with what it does. On the player's object.
class ShortcutHints final : public Component {
    COMPONENT(ShortcutHints);

public:
    Rect Room() const; ///< its pixels, as high as if all rows were visible; none while it is hidden

    void LateUpdate();

private:
    void OnCreated() override;
    void Build();
    bool DoesSomething(size_t row) const; ///< whether the row's key currently does something
    void PlaceRows();

    struct Row {
        Ref<Element> place;
        Ref<Text> title;
    };
    Ref<VaelWalker> walker;
    Ref<VaelToolbelt> belt;
    Ref<Canvas> canvas;
    Ref<Element> column;
    std::vector<Row> rows;
    float widest = 0; ///< width of the widest visible row
    /// What the rows depend on.
    struct Shown {
        int device = -1;        ///< `VaelInput::DeviceVersion`
        int buildSlot = -1;     ///< slot of the building tool; −1: not on the belt
        bool builds = false;    ///< the tool in hand is the building tool
        bool handsFull = false; ///< the player holds a mug or a capsule
        bool reaches = false;   ///< the player is in first person, which tools need
        Vec2 screen{0};         ///< in pixels; on a small screen, letters grow to stay readable
        bool operator==(const Shown&) const = default;
    } shown;
};
