#pragma once
#include "play/player/prompts/Interaction.h"

/// A player's own robot dock opens its screen, and so does its robot wherever it is. On both.
class RobotDockInteraction final : public Interaction {
    COMPONENT(RobotDockInteraction, Interaction);

public:
    RobotDockInteraction() { reach = 4; }
    void Offer(Prompts& prompts) override;
};
