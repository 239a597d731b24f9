#pragma once
#include "play/capsules/hands/CapsuleReceiver.h"

/// What a player can do with a machine or solar panel that they are looking at: read its panel, and feed a
/// machine with dust or with the capsule in their hands. On its model.
class VaelProductionInteraction final : public CapsuleReceiver {
    COMPONENT(VaelProductionInteraction, CapsuleReceiver);
    VaelProductionInteraction() { reach = 9; }

    void Offer(Prompts& prompts) override;
    std::string Wants(const VaelDroppedCanister& capsule) const override;
    Answer Take(VaelWalker& player, const VaelDroppedCanister& capsule) override;
};
