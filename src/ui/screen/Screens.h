#pragma once
#include "ui/screen/Screen.h"

/// Runs the open screens, and fades out closed ones, once a frame before other code reads what the player
/// presses. Made with the first screen, and kept from scene to scene.
class Screens final : public Component {
    COMPONENT(Screens);

public:
    static void ResetState();
    void Update();

    /// Call this every frame while the whole window is covered, so that the game's camera rests. A `Screen`
    /// only sets `coversWorld`.
    static void CoverWorld();
    /// Whether an open screen hides the advert strip.
    static bool HideBanner();

private:
    friend class Screen;
    struct State;
    static State& Now();
    static void Ensure();
    /// Changes with language, device, theme and window size.
    static int Look();

    static void Step(Screen& screen);
    static void ReadKeys(Screen& top);
    static void KeepSelection(Screen& top);
};
