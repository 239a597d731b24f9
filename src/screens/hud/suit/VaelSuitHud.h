#pragma once
#include "Game.h"
#include "engine/ui/Text.h"

#include <array>

class VaelHudPanel;
class VaelWalker;

/// The state of the player's suit, above their tool belt: a light for each boost of the jetpack, and "EARTH
/// GRAVITY" while the gravity boots are on. On an element of the belt's display.
class VaelSuitHud final : public Component {
    COMPONENT(VaelSuitHud);

public:
    void Build(VaelWalker& player);

    void LateUpdate();

private:
    static constexpr int MostBoosts = 8;

    void Arrange(int boosts, bool boots);

    Ref<VaelWalker> walker;
    Ref<Text> label;
    std::array<Ref<VaelHudPanel>, MostBoosts> lights;
    int shownBoosts = -1;
    bool shownBoots = false;
};
