#pragma once
#include "play/player/prompts/Interaction.h"

/// What the player can do with a vehicle that they look at: drive it, take a seat, put it back onto its
/// wheels. Beside the vehicle's `Ride`.
class VehicleInteraction final : public Interaction {
    COMPONENT(VehicleInteraction, Interaction);

public:
    VehicleInteraction() { reach = 6; }
    void Offer(Prompts& prompts) override;
};
