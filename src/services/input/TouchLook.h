#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// The finger that turns the view in the mobile edition. The touch controls choose it; whoever turns the view
/// asks for its way in the same frame, so that nothing lags behind the thumb.
class TouchLook {
public:
    /// Its number on the touch screen; 0: none.
    static int& Finger();
    /// How far it has moved in this frame, in degrees to the right and up.
    static Vec2 Degrees();
};
