#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// The first finger on a touch screen, for code that follows the pointer itself: map, chess, hockey, board,
/// manual. Without a touch screen, everything is false and positions are zero. Pixels from the lower left
/// corner.
class VaelTouchPointer {
public:
    static bool Active(); ///< there is a touch screen
    static bool Held();   ///< the finger is down
    static bool Down();   ///< it came down in this frame
    static bool Up();     ///< it left in this frame
    static bool Touching() { return Held() || Up(); }
    static Vec2 Position();
    static Vec2 Start(); ///< where it came down
    static bool Tap();   ///< it left, soon after coming down and near the same place
    static int
    Swipe(); ///< it left after moving sideways: 1 to the left, as for the next page, −1 to the right
};
