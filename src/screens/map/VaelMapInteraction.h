#pragma once
#include "play/player/prompts/Interaction.h"

class VaelCollectorGlobe;

/// Opens the map. On the desk of each station, and round the small moon over it.
class VaelMapInteraction final : public Interaction {
    COMPONENT(VaelMapInteraction, Interaction);

public:
    VaelMapInteraction() { reach = 4; }
    void Offer(Prompts& prompts) override;

    Ref<VaelCollectorGlobe> globe; ///< shows where the player looks, if they look at it
};
