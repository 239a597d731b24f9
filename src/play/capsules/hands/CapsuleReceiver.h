#pragma once
#include "play/player/prompts/Interaction.h"
#include "rules/records/VaelDroppedCanister.h"
#include "services/text/Answer.h"

#include <string>

/// Something to which players can hand the capsule that they carry, such as a station or a machine. `Offer`
/// decides what else they can do there, as in every interaction.
class CapsuleReceiver : public Interaction {
    COMPONENT(CapsuleReceiver, Interaction);

public:
    /// What the key does with this capsule, such as "Deposit dust"; empty when it doesn't take that kind.
    virtual std::string Wants(const VaelDroppedCanister& capsule) const { return {}; }
    /// Takes the capsule out of the player's hands. The answer says what happened.
    virtual Answer Take(VaelWalker& player, const VaelDroppedCanister& capsule) { return Answer::No(); }
};
