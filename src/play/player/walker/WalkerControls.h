#pragma once
#include "Game.h"
#include "engine/input/Cursor.h"
#include "services/input/VaelInput.h"

#include <optional>

class VaelWalker;

/// How the player steers their body in the next physics steps.
struct WalkerSteering {
    Vec2 move{0}; ///< right and ahead, at most 1 long
    bool jump = false;
    float rise = 0; ///< from −1, down, to 1, up; only in flight
    bool fast = false;
};

/// Turns what the player presses into what their walker does, once a frame. Owned by the walker.
class WalkerControls {
public:
    explicit WalkerControls(VaelWalker& walker) : walker(walker) {}

    void Read();
    /// Reads the steering. Only the first call in a frame does anything.
    void Steer();
    /// Frees the cursor while a screen uses it, and then restores it.
    void ShareCursor();

private:
    void FollowCursor();
    void ReadButtons();
    /// The keys that return the player to the nearest station, and let them fly.
    void ReadDeveloperKeys();
    void LookAround();

    VaelWalker& walker;
    std::optional<CursorMode> cursorBefore;
    uint64_t steered = 0; ///< the last frame in which `Steer` was called
    VaelInput::TapHold mapButton{VaelInput::PadButton::Up};
    VaelInput::TapHold homeButton{VaelInput::PadButton::LS, VaelInput::HomeHoldSeconds};
};
