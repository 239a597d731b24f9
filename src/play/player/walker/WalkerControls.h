#pragma once
#include "Game.h"
#include "engine/input/Cursor.h"
#include "services/input/VaelInput.h"

#include <optional>

class VaelWalker;

/// What the player asks of their body until its next physics step.
struct WalkerSteering {
    Vec2 move{0}; ///< right and ahead, at most 1 long
    bool jump = false;
    float rise = 0; ///< −1 to 1, in flight
    bool fast = false;
};

/// Turns what the player presses into what their walker does, once a frame. Owned by the walker.
class WalkerControls {
public:
    explicit WalkerControls(VaelWalker& walker) : walker(walker) {}

    void Read();
    /// Once a frame, when somebody first needs it.
    void Steer();
    /// Frees the cursor while a screen uses it, and then restores it.
    void ShareCursor();

private:
    void FollowCursor();
    void ReadButtons();
    /// Returning home, and flying through everything.
    void ReadDeveloperKeys();
    void LookAround();

    VaelWalker& walker;
    std::optional<CursorMode> cursorBefore;
    uint64_t steered = 0; ///< frame
    VaelInput::TapHold mapButton{VaelInput::PadButton::Up};
    VaelInput::TapHold homeButton{VaelInput::PadButton::LS, VaelInput::HomeHoldSeconds};
};
