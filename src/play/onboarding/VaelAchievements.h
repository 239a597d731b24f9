#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

namespace engine {
class Decimal;
}

/// What the player of this machine has achieved in all his worlds.
class VaelAchievements {
public:
    /// A change of a player's money that he neither earned nor spent: a refund, or a developer's gift.
    static void NotEarned(PlayerId player, const Decimal& change) {}
};
