#pragma once
#include "rules/tools/VaelToolDefinition.h"
#include "screens/hud/panel/VaelDustGaugeAnimator.h"
#include "screens/hud/style/HudTag.h"

class VaelDustInventory;

/// How much dust the tool in hand holds, or the vehicle that the player drives: a gauge, the kilograms, and
/// what they belong to. A full container can't be overlooked.
class HudDustCard {
public:
    void Build(UiParent parent);
    Element& GetElement() const { return *panel; }

    void Show(const VaelDustInventory& inventory);
    void Animate();

    /// Makes the letters of tools' names ahead of the moment when one is taken in hand.
    void WarmCaption(std::string_view names) const;

private:
    void ShowFull(bool isFull);

    Ref<Element> panel;
    Ref<Image> container;
    Ref<Text> carried;
    Ref<VaelDustGaugeAnimator> gauge;
    HudTag nameTag, fullTag;
    bool full = false;
    const void* shownOf = nullptr; ///< the vehicle or tool whose dust it is
};

/// The translated name of a tool, as far as it carries dust; else that of dust.
std::string_view DustCaption(const ToolPtr& tool);
