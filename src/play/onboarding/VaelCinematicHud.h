#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// F5 puts the display over the game away, for pictures. It is there again for as long as a screen is open or
/// the player builds. On the player's object.
class VaelCinematicHud final : public Component {
    COMPONENT(VaelCinematicHud);

public:
    /// Whoever draws beside the display's own canvases hides, too.
    static bool Hiding();
    static void ResetState();

    void Update();

private:
    void OnDisabled() override;
};
