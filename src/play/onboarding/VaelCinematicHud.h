#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// Lets the player hide the in-game display with F5, for pictures, except while a menu is open or the player
/// builds. On the player's object.
class VaelCinematicHud final : public Component {
    COMPONENT(VaelCinematicHud);

public:
    /// Whether F5 hides the display now. Anything that is drawn outside its canvases must hide as well.
    static bool Hiding();
    static void ResetState();

    void Update();

private:
    void OnDisabled() override;
};
