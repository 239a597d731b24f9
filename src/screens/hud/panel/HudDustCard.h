#pragma once
#include "rules/tools/VaelToolDefinition.h"
#include "screens/hud/panel/VaelDustGaugeAnimator.h"
#include "screens/hud/style/HudTag.h"

class VaelDustInventory;

/// How much dust is in the tool in hand, or in the vehicle that the player drives: a gauge, the kilograms,
/// and the name of the tool or vehicle. A full container is made obvious.
class HudDustCard {
public:
    void Build(UiParent parent);
    Element& GetElement() const { return *panel; }

    void Show(const VaelDustInventory& inventory);
    void Animate();

    /// Renders the letters of tools' names before a tool is first taken in hand.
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

/// The translated name of a tool that holds dust; otherwise the word for dust.
std::string_view DustCaption(const ToolPtr& tool);
