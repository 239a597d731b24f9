#pragma once
#include "play/player/prompts/Interaction.h"

/// Offers what the player can do with a vehicle that they look at: drive it, take a seat, or flip it back
/// onto its wheels. On the same object as the vehicle's `Ride`.
class VehicleInteraction final : public Interaction {
    COMPONENT(VehicleInteraction, Interaction);

public:
    VehicleInteraction() { reach = 6; }
    void Offer(Prompts& prompts) override;
};
