#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

/// The first finger on a touch screen, for code that follows the pointer itself, such as chess and the field
/// manual. Without a touch screen, everything is false and positions are zero. Positions are pixels from the
/// lower left corner.
class VaelTouchPointer {
public:
    static bool Active(); ///< whether there is a touch screen
    static bool Held();   ///< whether the finger is down
    static bool Down();   ///< whether it came down in this frame
    static bool Up();     ///< whether it left in this frame
    static bool Touching() { return Held() || Up(); }
    static Vec2 Position();
    static Vec2 Start(); ///< where it came down
    static bool Tap();   ///< whether it left soon after coming down, and near the same place
    /// Returns 1 when the finger leaves after a swipe to the left, as for the next page, and −1 after one to
    /// the right. Otherwise 0.
    static int Swipe();
};
