#pragma once
#include "play/player/prompts/Interaction.h"

/// What the player can do with a capsule that they look at, lying or flying. On the capsule's model.
class CapsuleInteraction final : public Interaction {
    COMPONENT(CapsuleInteraction, Interaction);

public:
    float Reach(const VaelWalker& player) const override;
    void Offer(Prompts& prompts) override;
};
