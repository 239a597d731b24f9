#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

class VaelWalker;

/// The line along which an astronaut climbs a ladder.
struct LadderLine {
    DVec3 base{0};                  ///< the middle of the player's body at the lower end of the climb
    Vec3 up{0, 1, 0}, out{0, 0, 1}; ///< along the ladder; away from it
    float length = 0;
    float stepDown = 0; ///< metres that the player's middle sinks when they step off
};

/// The astronaut on a ladder. Steering towards the ladder climbs up, away from it climbs down; without
/// steering the player stops at the nearest rung. Owned by the walker.
class WalkerLadder {
public:
    explicit WalkerLadder(VaelWalker& walker) : walker(walker) {}

    void Grab(const LadderLine& ladder);
    void Resume(); ///< back onto the same ladder, after a rest in a bed reached from it
    /// Call it in every physics step.
    void Climb();
    /// Lets go of the ladder, with a jump or by stepping off it.
    void Leave(bool jump);
    bool CanGrab() const; ///< false for half a second after the player has left a ladder

    float height = 0; ///< metres up the ladder

private:
    VaelWalker& walker;
    LadderLine line;
    double againAt = 0; ///< game time from which the player can grab a ladder again
};
