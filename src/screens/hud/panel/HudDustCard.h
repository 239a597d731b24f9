#pragma once
#include "rules/tools/VaelToolDefinition.h"
#include "screens/hud/panel/VaelDustGaugeAnimator.h"
#include "screens/hud/style/HudTag.h"

class VaelDustInventory;

/// How much dust is in the tool in hand, or in the vehicle that the player drives: a gauge, the kilograms,
/// and a caption such as the tool's name. A full container is made obvious.
class HudDustCard {
public:
    void Build(UiParent parent);
    Element& GetElement() const { return *panel; }

    void Show(const VaelDustInventory& inventory);
    void Animate();

    /// Renders the letters of tools' names in advance.
    void WarmCaption(std::string_view names) const;

private:
    void ShowFull(bool isFull);

    Ref<Element> panel;
    Ref<Image> container;
    Ref<Text> carried;
    Ref<VaelDustGaugeAnimator> gauge;
    HudTag nameTag, fullTag;
    bool full = false;
    const void* shownOf = nullptr; ///< the vehicle or tool whose dust is shown
};

/// A tool's translated name, or the word for dust if it is null or the building tool.
std::string_view DustCaption(const ToolPtr& tool);
