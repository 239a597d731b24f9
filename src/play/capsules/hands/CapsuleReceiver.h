#pragma once
#include "play/player/prompts/Interaction.h"
#include "rules/records/VaelDroppedCanister.h"
#include "services/text/Answer.h"

#include <string>

/// Something that takes the capsule in the player's hands, as a station or a machine does, while they look at
/// it. What it offers them with empty hands is its own business, as with every interaction.
class CapsuleReceiver : public Interaction {
    COMPONENT(CapsuleReceiver, Interaction);

public:
    /// What the key does with this capsule, as "Deposit dust"; empty when it takes none of that kind.
    virtual std::string Wants(const VaelDroppedCanister& capsule) const { return {}; }
    /// Takes it out of the player's hands. The sentence tells them what happened.
    virtual Answer Take(VaelWalker& player, const VaelDroppedCanister& capsule) { return Answer::No(); }
};
