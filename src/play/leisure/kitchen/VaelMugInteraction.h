#pragma once
#include "play/player/prompts/Interaction.h"

/// A mug on the floor that the player can pick up. `VaelFloorMugs` puts it where one lies.
class VaelMugInteraction final : public Interaction {
    COMPONENT(VaelMugInteraction, Interaction);

public:
    VaelMugInteraction() { reach = 3.2f; }

    uint64_t mug = 0;

    void Offer(Prompts& prompts) override;
};
