#pragma once
#include "play/player/prompts/Interaction.h"

class VaelWorld;

/// Holding the key beside a flag or site raises it. The seconds add up until the player looks away. On the
/// landmark's object.
class VaelLandmarkInteraction final : public Interaction {
    COMPONENT(VaelLandmarkInteraction, Interaction);

public:
    static constexpr float FlagReach = 4.5f, SiteReach = 8.5f; ///< metres
    static constexpr float HoldSeconds = 3;

    Ref<VaelWorld> world;
    int landmark = -1;

    float Reach(const VaelWalker& player) const override;
    void Offer(Prompts& prompts) override;
    /// How much of the time the player has held the key, 0 to 1; 0 once they look away.
    float Progress() const;
    bool Held() const; ///< now

private:
    float seconds = 0;
    uint64_t offered = 0, held = 0; ///< in which frames
};
