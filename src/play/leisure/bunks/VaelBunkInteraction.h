#pragma once
#include "play/player/prompts/Interaction.h"

/// Lets the player climb a bunk's ladder by walking into it, lie down on a bed that they look at from the
/// ladder, and get up again from a bed, a chair or air hockey. On the player's object.
class VaelBunkInteraction final : public Interaction {
    COMPONENT(VaelBunkInteraction, Interaction);

public:
    void Offer(Prompts& prompts) override;
    void Update();

private:
    void ShareNoPlace(VaelWalker& player);

    float shared = 0; ///< seconds that a crewmate has rested in the same place
};
