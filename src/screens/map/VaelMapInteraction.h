#pragma once
#include "play/player/prompts/Interaction.h"

class VaelCollectorGlobe;

/// Opens the map. On the desk of each station, and on the small moon above it.
class VaelMapInteraction final : public Interaction {
    COMPONENT(VaelMapInteraction, Interaction);

public:
    VaelMapInteraction() { reach = 4; }
    void Offer(Prompts& prompts) override;

    Ref<VaelCollectorGlobe> globe; ///< the small moon, which marks where the player looks; null on the desk
};
