#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"

#include <vector>

class VaelWalker;

/// Decides how much of the display over the game is visible, and fades it as a whole. On the player's object.
class VaelPlayerStats final : public Component {
    COMPONENT(VaelPlayerStats);

public:
    /// True when nothing may be drawn over the world: F5, a screen that takes everything, the ending. Names,
    /// messages, chat and whatever else isn't part of the display must ask this.
    static bool DisplayHidden();
    /// From 0 to 1: for parts of the display that are drawn separately, such as crosshairs.
    float HudOpacity() const;
    /// Fades a canvas with the rest of the display. Its `Group` then no longer belongs to the caller.
    void FadeWithHud(Canvas& canvas);
    /// Puts the scoreboard in the display's place, from 0 (not at all) to 1.
    void Cover(float share) { covered = share; }
    bool Covered() const { return covered > 0; }

protected:
    void OnCreated() override;
    void OnDisabled() override;

private:
    void ApplyHudVisibility();
    void SetAlpha(float alpha);

    std::vector<Ref<Group>> hudGroups;
    float covered = 0;
};
