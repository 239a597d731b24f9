#pragma once
#include "ui/screen/Screen.h"

/// Runs the screens that are open, and lets closed ones fade away, once a frame before all others read what
/// the player presses. Made with the first screen, and kept from scene to scene.
class Screens final : public Component {
    COMPONENT(Screens);

public:
    static void ResetState();
    void Update();

    /// Nothing of the game is seen in this frame: its camera rests. For whoever covers the whole window, in
    /// each frame in which they do; a `Screen` only sets `coversWorld`.
    static void CoverWorld();
    /// One of those that are open puts the advert strip away.
    static bool HideBanner();

private:
    friend class Screen;
    struct State;
    static State& Now();
    static void Ensure();
    /// Another number for another language, device, theme or window size.
    static int Look();

    static void Step(Screen& screen);
    static void ReadKeys(Screen& top);
    static void KeepSelection(Screen& top);
};
