#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"

#include <vector>

class VaelWalker;

/// Decides how opaque the in-game display is, and fades all of its canvases together. On the player's object.
class VaelPlayerStats final : public Component {
    COMPONENT(VaelPlayerStats);

public:
    /// Whether the display must be hidden: after the player has hidden it with F5, while a screen takes
    /// everything, and during the ending. Names and other things that are drawn apart from the display ask
    /// this, too.
    static bool DisplayHidden();
    /// The opacity, 0 to 1, for parts of the display that are drawn separately, such as crosshairs.
    float HudOpacity() const;
    /// Fades a canvas together with the display. From now on only this class may change the canvas's `Group`.
    void FadeWithHud(Canvas& canvas);
    /// Fades the display out while the scoreboard covers it: 0 shows the display, 1 hides it.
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
    float shown = 1; ///< 0 while a screen is open, 1 otherwise, changing gradually
};
