#pragma once
#include "play/leisure/bunks/VaelBunks.h"
#include "play/player/prompts/Interaction.h"

/// The room over a bed, on its trigger: whoever looks there can lie down.
class VaelBunkVolume final : public Interaction {
    COMPONENT(VaelBunkVolume, Interaction);

public:
    static constexpr float BedReach = 2.6f; ///< metres
    VaelBunkVolume() { reach = BedReach; }

    void Offer(Prompts& prompts) override;

    Ref<VaelBunks> bunks;
    int bed = 0; ///< its place in their list
};
