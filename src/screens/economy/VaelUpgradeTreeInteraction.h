#pragma once
#include "play/player/prompts/Interaction.h"

/// Lets the player open the upgrade matrix. It sits on the shop's table in every station, and on the display
/// behind that table.
class VaelUpgradeTreeInteraction final : public Interaction {
    COMPONENT(VaelUpgradeTreeInteraction, Interaction);

public:
    VaelUpgradeTreeInteraction() { reach = 9; }
    void Offer(Prompts& prompts) override;
};
