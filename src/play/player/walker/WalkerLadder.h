#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

class VaelWalker;

/// The line along which an astronaut climbs a ladder.
struct LadderLine {
    DVec3 base{0};                  ///< of the player's middle when they stand at its foot
    Vec3 up{0, 1, 0}, out{0, 0, 1}; ///< along the ladder; away from it
    float length = 0;
    float stepDown = 0; ///< metres that the player's middle sinks when they step off
};

/// The astronaut on a ladder. Pushing towards it climbs up, away from it down; without a push they rest on a
/// rung. Owned by the walker.
class WalkerLadder {
public:
    explicit WalkerLadder(VaelWalker& walker) : walker(walker) {}

    void Grab(const LadderLine& ladder);
    void Resume(); ///< after a rest in the bunk above
    /// Call it in every physics step.
    void Climb();
    /// Lets go: with a jump, or stepping off.
    void Leave(bool jump);
    bool CanGrab() const; ///< not right after the player has left one

    float height = 0; ///< metres up the ladder

private:
    VaelWalker& walker;
    LadderLine line;
    double againAt = 0; ///< game time
};
