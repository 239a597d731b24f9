#pragma once
#include "engine/input/ButtonState.h"
#include "engine/maths/Vector.h"

#include <vector>

namespace engine {

/// One finger on the screen.
struct FingerTouch {
    int id = 0; ///< from 1 on, never used twice; 0 and negative numbers are free for the mouse and for marks
    ButtonState contact;
    Vec2 position{0}, start{0}; ///< pixels from the lower left corner of the window
    Vec2 movement{0};           ///< pixels since the last frame
};

/// The fingers as they stand in this frame.
struct Touchscreen {
    /// In the order in which they came down; a lifted one stays for the frame in which it reads as released.
    std::vector<FingerTouch> touches;
    /// The finger that came down while no other was the primary one. Its last position stays readable.
    FingerTouch primary;
};

} // namespace engine
