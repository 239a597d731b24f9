#pragma once
#include "play/player/prompts/Interaction.h"

/// Lets a player at the supply wall open its shop. It sits on the wall's model.
class VaelSupplyWallInteraction final : public Interaction {
    COMPONENT(VaelSupplyWallInteraction, Interaction);

public:
    VaelSupplyWallInteraction() { reach = 6; }
    void Offer(Prompts& prompts) override;
};
