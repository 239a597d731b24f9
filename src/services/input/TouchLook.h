#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// The finger that turns the view in the mobile edition. The touch controls choose it; the code that turns
/// the view reads its movement in the same frame, so that nothing lags behind the thumb.
class TouchLook {
public:
    /// The number of the finger that turns the view; 0 for none.
    static int& Finger();
    /// How far it turns the view in this frame, in degrees to the right and up. The caller applies the
    /// setting that inverts up and down.
    static Vec2 Degrees();
};
