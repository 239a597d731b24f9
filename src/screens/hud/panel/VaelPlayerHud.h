#pragma once
#include "screens/hud/panel/BuildView.h"
#include "screens/hud/panel/HudDustCard.h"
#include "screens/hud/panel/HudWallet.h"
#include "screens/hud/panel/VehicleDashboard.h"

class VaelDustInventory;
class VaelHudNotice;

/// What the player owns and carries, along the bottom of the screen: at the left their dust, or what they are
/// building; at the right the crew's money, which phones show at the top; between them the slots of their
/// tool belt. On the canvas made by the belt's display.
class VaelPlayerHud final : public Component {
    COMPONENT(VaelPlayerHud);

public:
    /// `slots` is the element that holds the tool belt's slots, which is scaled together with this display.
    void Build(VaelDustInventory& inventory, Element& slots);
    void SetShownSlots(int count) { shownSlots = count; }
    /// Renders the letters of tools' names in advance.
    void WarmCaption(std::string_view names) const { dust.WarmCaption(names); }

    void LateUpdate();

private:
    void AddShade();
    void ApplyStatusLayout();
    void ApplyTouchLayout();
    void Refresh();
    void WarnFull();
    void NoteVehicleRefund();

    Ref<VaelDustInventory> inventory;
    Ref<Element> group, toolBar;
    Ref<VaelHudNotice> notice;
    HudWallet wallet;
    HudDustCard dust;
    BuildView building;
    VehicleDashboard vehicle;

    int shownSlots = 5;
    double nextRefresh = 0; ///< unscaled time
    bool wasFull = false;
    double nextBuzz = 0; ///< unscaled time
};
