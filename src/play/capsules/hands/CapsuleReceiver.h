#pragma once
#include "play/player/prompts/Interaction.h"
#include "rules/records/VaelDroppedCanister.h"
#include "services/text/Answer.h"

#include <string>

/// Something that takes the capsule in the player's hands while they look at it, such as a station or a
/// machine. What it offers to empty hands is up to it, as with every interaction.
class CapsuleReceiver : public Interaction {
    COMPONENT(CapsuleReceiver, Interaction);

public:
    /// What the key does with this capsule, such as "Deposit dust"; empty when it doesn't take that kind.
    virtual std::string Wants(const VaelDroppedCanister& capsule) const { return {}; }
    /// Takes it out of the player's hands. The answer tells them what happened.
    virtual Answer Take(VaelWalker& player, const VaelDroppedCanister& capsule) { return Answer::No(); }
};
