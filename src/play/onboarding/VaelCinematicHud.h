#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// F5 hides the display over the game, for pictures. It comes back for as long as a screen is open or the
/// player builds. On the player's object.
class VaelCinematicHud final : public Component {
    COMPONENT(VaelCinematicHud);

public:
    /// Whatever is drawn apart from the display's own canvases must hide as well.
    static bool Hiding();
    static void ResetState();

    void Update();

private:
    void OnDisabled() override;
};
