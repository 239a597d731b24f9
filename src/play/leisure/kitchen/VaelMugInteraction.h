#pragma once
#include "play/player/prompts/Interaction.h"

/// Lets the player pick up a mug that lies about. `VaelFloorMugs` puts its object where a mug lies.
class VaelMugInteraction final : public Interaction {
    COMPONENT(VaelMugInteraction, Interaction);

public:
    VaelMugInteraction() { reach = 3.2f; }

    uint64_t mug = 0;

    void Offer(Prompts& prompts) override;
};
