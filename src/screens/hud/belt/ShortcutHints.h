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
    void LateUpdate();

private:
    void OnCreated() override;
    void Build();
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
    int shownDevice = -1, shownBuildSlot = -1; ///< the second: of the tool that builds; −1: they have none
    bool buildsNow = false;                    ///< the tool that builds is in hand
};
