#pragma once
#include "play/player/prompts/Interaction.h"

/// Opens the screen of a player's own robot dock; the big sweeper's has none. A small dock and its robot both
/// have this component, so the player can aim at either.
class RobotDockInteraction final : public Interaction {
    COMPONENT(RobotDockInteraction, Interaction);

public:
    RobotDockInteraction() { reach = 4; }
    void Offer(Prompts& prompts) override;
};
