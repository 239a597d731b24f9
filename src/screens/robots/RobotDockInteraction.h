#pragma once
#include "play/player/prompts/Interaction.h"

/// Opens the screen of a player's own robot dock, both at the dock and at its robot, wherever that is. On
/// both.
class RobotDockInteraction final : public Interaction {
    COMPONENT(RobotDockInteraction, Interaction);

public:
    RobotDockInteraction() { reach = 4; }
    void Offer(Prompts& prompts) override;
};
