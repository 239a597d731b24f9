#pragma once
#include "play/player/prompts/Interaction.h"

/// Lets the player draw on a whiteboard. On the whiteboard's object.
class VaelWhiteboardInteraction final : public Interaction {
    COMPONENT(VaelWhiteboardInteraction, Interaction);

public:
    VaelWhiteboardInteraction() { reach = 5; }
    void Offer(Prompts& prompts) override;
};
