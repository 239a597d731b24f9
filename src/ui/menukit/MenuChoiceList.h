#pragma once
#include "ui/screen/Screen.h"

#include <functional>
#include <string>
#include <vector>

/// The options of a row in a menu, on a list below its box. A click beside it changes nothing. On the object
/// of the menu's screen.
class MenuChoiceList final : public Screen {
    COMPONENT(MenuChoiceList, Screen);
    MenuChoiceList() { closedBy = nullptr, shade = 0; }

public:
    /// Options come translated.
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
