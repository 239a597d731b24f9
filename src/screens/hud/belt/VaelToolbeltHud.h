#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "play/tools/belt/VaelToolbelt.h"

#include <array>

class VaelPlayerHud;
class VaelUiDustFill;
class VaelWalker;

/// The quick slots of the player's tool belt at the bottom of the screen, each with its tool and the dust in
/// its container, and below them the controls of the tool in hand. Its canvas also holds `VaelPlayerHud`. On
/// the player's object.
class VaelToolbeltHud final : public Component {
    COMPONENT(VaelToolbeltHud);

public:
    static constexpr const char* CanvasName = "Equipment HUD - five slots";

    void LateUpdate();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Slot {
        Ref<Image> frame, icon;
        Ref<Text> number; ///< none unless `VaelMobileHudLayout` numbers the slots
        Ref<VaelUiDustFill> dust;
    };

    void Build();
    void WarmCaption(std::string_view names);
    Slot AddSlot(int index);
    /// Shows the tools on the belt, and which slot is chosen.
    void Refresh();
    void ShowDust();
    void ShowLegend();

    Ref<VaelToolbelt> belt;
    Ref<VaelWalker> walker;

    Ref<Canvas> canvas;
    Ref<Element> dock, row, legend;
    Ref<VaelPlayerHud> status;
    std::array<Slot, VaelToolbelt::Capacity> slots;

    double nextDust = 0; ///< when the dust in the slots is next updated, in unscaled time

    /// What the controls below the slots were last written for.
    struct Legend {
        const VaelToolDefinition* tool = nullptr;
        bool isTest = false, locked = false;
        int building = -1;   ///< the building tool's `Mode`; −1 while it is closed
        bool height = false; ///< whether the player can choose how high to build
        int mug = 0;         ///< the mug in the player's hand, as in `VaelCoffee::Code`
        int device = 0;
        bool operator==(const Legend&) const = default;
    } shownLegend;
};
