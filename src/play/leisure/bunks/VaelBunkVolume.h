#pragma once
#include "play/leisure/bunks/VaelBunks.h"
#include "play/player/prompts/Interaction.h"

/// The space above a bed: a player who looks at it can lie down. On the object of its trigger.
class VaelBunkVolume final : public Interaction {
    COMPONENT(VaelBunkVolume, Interaction);

public:
    static constexpr float BedReach = 2.6f; ///< metres from the player's eyes
    VaelBunkVolume() { reach = BedReach; }

    void Offer(Prompts& prompts) override;

    Ref<VaelBunks> bunks;
    int bed = 0; ///< index in `bunks->beds`
};
