#pragma once
#include "play/player/prompts/Interaction.h"

/// Opens the radio's window. On the radio set's object.
class RadioInteraction final : public Interaction {
    COMPONENT(RadioInteraction, Interaction);

public:
    RadioInteraction() { reach = 4; }
    void Offer(Prompts& prompts) override;
};
