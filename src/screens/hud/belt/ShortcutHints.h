#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"

class VaelToolbelt;
class VaelWalker;

/// A column of keys at the right edge, each with what it opens, for players who don't know them yet. On the
/// player's object.
class ShortcutHints final : public Component {
    COMPONENT(ShortcutHints);

public:
    Rect Room() const; ///< the pixels it covers; none while it is hidden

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
    float widest = 0; ///< of the visible rows
    /// What the rows depend on.
    struct Shown {
        int device = -1;        ///< `VaelInput::DeviceVersion`
        int buildSlot = -1;     ///< slot of the building tool; −1: not on the belt
        bool builds = false;    ///< the tool in hand is the building tool
        bool handsFull = false; ///< holding a mug or a capsule
        bool reaches = false;   ///< the player's hands are free to act
        Vec2 screen{0};         ///< letters are wider on small screens
        bool operator==(const Shown&) const = default;
    } shown;
};
