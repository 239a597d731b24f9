#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// The finger that turns the view in the mobile edition. The touch controls choose it; whoever turns the view
/// asks for its way in the same frame, so that nothing lags behind the thumb.
class TouchLook {
public:
    /// The number of the finger that looks about; 0: none does.
    static int& Finger();
    /// How far it has moved in this frame, in degrees to the right and up.
    static Vec2 Degrees();
};
