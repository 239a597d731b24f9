#pragma once
#include "ui/screen/Screen.h"

#include <functional>
#include <string>
#include <vector>

/// The options of a row in a menu, in a list below the row's box. A click outside it changes nothing. Put it
/// on the object of the menu's screen.
class MenuChoiceList final : public Screen {
    COMPONENT(MenuChoiceList, Screen);
    MenuChoiceList() {
        closedBy = nullptr;
        shade = 0;
    }

public:
    /// Options are passed translated.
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
