#pragma once
#include "play/player/prompts/Interaction.h"

/// Opens the upgrade matrix. On the shop's table in the collector, and on the display behind it.
class VaelUpgradeTreeInteraction final : public Interaction {
    COMPONENT(VaelUpgradeTreeInteraction, Interaction);

public:
    VaelUpgradeTreeInteraction() { reach = 9; }
    void Offer(Prompts& prompts) override;
};
