#pragma once
#include "play/player/prompts/Interaction.h"

/// Opens the shop in front of the supply wall. On the wall's model.
class VaelSupplyWallInteraction final : public Interaction {
    COMPONENT(VaelSupplyWallInteraction, Interaction);

public:
    VaelSupplyWallInteraction() { reach = 6; }
    void Offer(Prompts& prompts) override;
};
