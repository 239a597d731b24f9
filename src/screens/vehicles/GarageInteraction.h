#pragma once
#include "play/player/prompts/Interaction.h"

/// The order desk of a garage opens its screen. On the desk.
class GarageInteraction final : public Interaction {
    COMPONENT(GarageInteraction, Interaction);

public:
    GarageInteraction() { reach = 6; }
    void Offer(Prompts& prompts) override;
};
