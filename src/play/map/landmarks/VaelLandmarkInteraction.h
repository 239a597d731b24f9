#pragma once
#include "play/player/prompts/Interaction.h"

class VaelWorld;

/// Holding the key raises a flag, or surveys a site and raises the stake beside it. The seconds for which the
/// key is held add up until the player looks away. On the landmark's object.
class VaelLandmarkInteraction final : public Interaction {
    COMPONENT(VaelLandmarkInteraction, Interaction);

public:
    static constexpr float FlagReach = 4.5f, SiteReach = 8.5f; ///< metres
    static constexpr float HoldSeconds = 3;

    Ref<VaelWorld> world;
    int landmark = -1;

    float Reach(const VaelWalker& player) const override;
    void Offer(Prompts& prompts) override;
    /// The share of `HoldSeconds` for which the player has held the key, 0 to 1; 0 once they look away.
    float Progress() const;
    bool Held() const; ///< whether the player holds the key now

private:
    float seconds = 0;
    uint64_t offered = 0, held = 0; ///< the last frames in which the player looked at it, and held the key
};
