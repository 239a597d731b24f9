#pragma once
#include "Game.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "ui/key/VaelUiKey.h"

#include <string>

class VaelWalker;

/// One short line above the tool belt: a refusal, a hint, a warning. Other code finds it with `For`.
class VaelHudNotice final : public Component {
    COMPONENT(VaelHudNotice);

public:
    /// What a notice can show. It needs a text or a label; the rest is optional.
    struct Line {
        std::string text;
        std::string label;    ///< on a red tag before the text
        std::string key;      ///< the printed name of a key, shown after the text
        std::string keyLabel; ///< what that key does
        bool isWarning = false;
        bool operator==(const Line&) const = default;
    };

    /// The notice of a player; none until their display has been built.
    static VaelHudNotice* For(const Component& player);
    static VaelHudNotice& Create(UiParent hud);

    /// Shows a line. The same line again keeps it visible; another one replaces it at once.
    void Show(const Line& line, float seconds);
    void Show(std::string_view text, float seconds) { Show({.text = std::string(text)}, seconds); }
    void Hide(); ///< starts to fade it out
    bool Showing() const;
    bool Warning() const { return Showing() && line.isWarning; } ///< whether it shows a warning now

    void LateUpdate();

private:
    void Build();
    void Layout();

    Ref<Element> row;
    Ref<Group> fade;
    Ref<Image> box;
    Ref<VaelWalker> walker;

    Line line;
    double shownAt = -10, until = -10; ///< unscaled time
    int shownDevice = -1;
};
