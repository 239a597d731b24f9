#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"

#include <vector>

class VaelWalker;

/// Decides how much of the display over the game is to be seen, and fades all of it together. On the player's
/// object.
class VaelPlayerStats final : public Component {
    COMPONENT(VaelPlayerStats);

public:
    /// Nothing may be drawn over the world: F5, a screen that takes all, the ending. Names, messages, chat
    /// and whatever else isn't the display's own asks this.
    static bool DisplayHidden();
    /// From 0 to 1: for whoever draws a part of the display by themselves, as crosshairs.
    float HudOpacity() const;
    /// Fades a canvas with the rest of the display. Its `Group` is then not the caller's any more.
    void FadeWithHud(Canvas& canvas);
    /// The scoreboard takes the display's place: from 0, not at all, to 1.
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
