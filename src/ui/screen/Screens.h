#pragma once
#include "ui/screen/Screen.h"

/// Runs the open screens, and fades out closed ones, once a frame, before all other components update. It is
/// created when the first screen opens, and survives changes of the scene.
class Screens final : public Component {
    COMPONENT(Screens);

public:
    static void ResetState();
    void Update();

    /// Stops the game's camera from drawing in this frame. Call this every frame while something that isn't a
    /// `Screen` covers the whole window; a `Screen` sets `coversWorld` instead.
    static void CoverWorld();
    /// Whether an open screen hides the advert strip.
    static bool HideBanner();

private:
    friend class Screen;
    struct State;
    static State& Now();
    static void Ensure();
    /// Returns a number that changes with language, device, theme and window size.
    static int Look();

    static void Step(Screen& screen);
    static void ReadKeys(Screen& top);
    static void KeepSelection(Screen& top);
};
