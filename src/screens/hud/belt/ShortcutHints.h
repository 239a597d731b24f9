#pragma once
#include "Game.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"

class VaelToolbelt;
class VaelWalker;

/// A column of keys at the right edge, with what each opens, for players who don't know them yet. On the
/// player's object.
class ShortcutHints final : public Component {
    COMPONENT(ShortcutHints);

public:
    Rect Room() const; ///< pixels that it takes; none while it is hidden

    void LateUpdate();

private:
    void OnCreated() override;
    void Build();
    bool DoesSomething(size_t row) const; ///< its key, now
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
    float widest = 0; ///< of those that are seen
    /// What the rows depend on.
    struct Shown {
        int device = -1;        ///< `VaelInput::DeviceVersion`
        int buildSlot = -1;     ///< of the tool that builds; −1: they have none
        bool builds = false;    ///< the tool in hand
        bool handsFull = false; ///< of a mug or a capsule
        bool reaches = false;   ///< their hands can do something
        Vec2 screen{0};         ///< on small ones letters are wider
        bool operator==(const Shown&) const = default;
    } shown;
};
