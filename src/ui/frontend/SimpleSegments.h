#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/kit/VaelWorkshopHover.h"

#include <vector>

/// A row of words of which one is chosen. A rounded highlight glides to the chosen word. Made by
/// `VaelSimpleKit`.
class SimpleSegments final : public Component {
    COMPONENT(SimpleSegments);

public:
    struct Cell {
        Ref<Element> rect;
        Ref<Text> word;
        Ref<Button> button;
        Ref<VaelWorkshopHover> hover;
    };
    std::vector<Cell> cells;
    Ref<Element> pill;
    Ref<Image> rim;
    int chosen = 0;

    void SetEnabled(bool on);

    void LateUpdate();

private:
    bool shown = false;
};
