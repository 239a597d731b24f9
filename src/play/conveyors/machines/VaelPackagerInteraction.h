#pragma once
#include "play/player/prompts/Interaction.h"

/// Lets the player pour the dust of their tool's container into a packager. On its model.
class VaelPackagerInteraction final : public Interaction {
    COMPONENT(VaelPackagerInteraction, Interaction);
    VaelPackagerInteraction() { reach = 4.5f; }

    void Offer(Prompts& prompts) override;
};
