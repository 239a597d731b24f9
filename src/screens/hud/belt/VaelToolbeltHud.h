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
/// its container, and below them the controls of the tool in hand. Its canvas also holds the player's status.
/// On the player's object, beside the belt.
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
        Ref<Text> number; ///< in the looks that have one
        Ref<VaelUiDustFill> dust;
    };

    void Build();
    void WarmCaption(std::string_view names);
    Slot AddSlot(int index);
    /// Updates the slots.
    void Refresh();
    void ShowDust();
    void ShowLegend();

    Ref<VaelToolbelt> belt;
    Ref<VaelWalker> walker;

    Ref<Canvas> canvas;
    Ref<Element> dock, row, legend;
    Ref<VaelPlayerHud> status;
    std::array<Slot, VaelToolbelt::Capacity> slots;

    double nextDust = 0; ///< unscaled time

    /// What the controls below the slots were last written for.
    struct Legend {
        const VaelToolDefinition* tool = nullptr;
        bool isTest = false, locked = false;
        int building = -1;   ///< what the building tool currently does, if anything
        bool height = false; ///< the player can choose the height of what it places
        int mug = 0;         ///< in the player's hand, a `VaelCoffee::Code`
        int device = 0;
        bool operator==(const Legend&) const = default;
    } shownLegend;
};
