#pragma once
#include "play/player/prompts/Interaction.h"

/// What the player does with bunks wherever he looks: he climbs their ladders by walking into them, lies down
/// from there, and gets up again, also from a chair. On his object.
class VaelBunkInteraction final : public Interaction {
    COMPONENT(VaelBunkInteraction, Interaction);

public:
    void Offer(Prompts& prompts) override;
    void Update();
};
