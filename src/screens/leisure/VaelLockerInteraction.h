#pragma once
#include "play/player/prompts/Interaction.h"

/// Opens the look editor. On each door of the lockers.
class VaelLockerInteraction final : public Interaction {
    COMPONENT(VaelLockerInteraction, Interaction);

public:
    VaelLockerInteraction() { reach = 3.5f; }
    void Offer(Prompts& prompts) override;
};
