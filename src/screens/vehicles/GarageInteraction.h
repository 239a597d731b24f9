#pragma once
#include "play/player/prompts/Interaction.h"

/// Opens the screen of a garage. On the garage's order desk.
class GarageInteraction final : public Interaction {
    COMPONENT(GarageInteraction, Interaction);

public:
    GarageInteraction() { reach = 6; }
    void Offer(Prompts& prompts) override;
};
