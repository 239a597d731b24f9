#pragma once
#include "play/player/prompts/Interaction.h"

/// What the player does with bunks wherever they look: they climb the ladders by walking into them, lie down
/// from there, and get up again, also from a chair. On the player's object.
class VaelBunkInteraction final : public Interaction {
    COMPONENT(VaelBunkInteraction, Interaction);

public:
    void Offer(Prompts& prompts) override;
    void Update();

private:
    void ShareNoPlace(VaelWalker& player);

    float shared = 0; ///< seconds that a crewmate has lain or sat in the same place
};
