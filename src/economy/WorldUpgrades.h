#pragma once
#include "Game.h"
#include "engine/core/Event.h"

#include <string_view>

class VaelWorld;

/// What each player has bought in the upgrade tree, and what it changes in play. Owned by the world; main thread only.
class WorldUpgrades {
public:
    explicit WorldUpgrades(VaelWorld& world);

    int Level(std::string_view player, std::string_view node) const;
    /// The summed effect of a node's levels; 0 without any.
    float Effect(std::string_view player, std::string_view node) const;

    // What the suit and its gear do for a player
    float MoveSpeedMultiplier(std::string_view player) const;
    float JumpMultiplier(std::string_view player) const; ///< of the height
    int JetpackBoosts(std::string_view player) const;    ///< between two landings; 0 without a jetpack
    bool HasGravityBoots(std::string_view player) const;

    Event<std::string_view> Changed; ///< the player

private:
    VaelWorld& world;
};
