#pragma once
#include "ui/screen/Screen.h"

#include <functional>
#include <string>
#include <vector>

/// The list that opens at a menu row's box, for choosing one of the row's options. A click outside the list
/// closes it without a change. `VaelMenuKit::ChoiceRow` adds this component to the menu's screen.
class MenuChoiceList final : public Screen {
    COMPONENT(MenuChoiceList, Screen);
    MenuChoiceList() {
        closedBy = nullptr;
        shade = 0;
    }

public:
    /// The options must already be translated.
    void Show(const Element& box, std::vector<std::string> options, int chosen,
              std::function<void(int)> choose);

private:
    void OnOpened() override { Rebuild(); }
    void Build() override;
    bool Lasts() override { return box && box->Running(); }

    Ref<const Element> box;
    Ref<Element> pane;
    std::vector<std::string> options;
    int chosen = 0;
    std::function<void(int)> choose;
};
