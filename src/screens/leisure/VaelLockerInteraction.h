#pragma once
#include "play/player/prompts/Interaction.h"

/// Opens the editor for the astronaut's look. Each locker door has one.
class VaelLockerInteraction final : public Interaction {
    COMPONENT(VaelLockerInteraction, Interaction);

public:
    VaelLockerInteraction() { reach = 3.5f; }
    void Offer(Prompts& prompts) override;
};
